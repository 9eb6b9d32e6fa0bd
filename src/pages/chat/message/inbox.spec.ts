import { expect, it } from 'vitest';
import { readChatPost } from '../../../records/chat-records';
import { countUnread, readConversation, receivePost } from './inbox';

const ME = 1;
const post = (chatId: number, id: number, fields = {}) =>
  readChatPost({ id, chatId, createdOn: id * 1000, createdBy: { id: 2 }, ...fields });
const chats = [
  { id: 10, lastPost: post(10, 5), unreadedPosts: 2 },
  { id: 11, lastPost: post(11, 4) },
  { id: 12 },
];

it.each([
  ['a new message moves its conversation to the top', post(11, 6), [11, 10, 12], 3],
  ['the first message of a conversation', post(12, 1), [12, 10, 11], 3],
  ['the same message once more', post(10, 5), [10, 11, 12], 2],
  ['one that a newer has overtaken', post(10, 3), [10, 11, 12], 2],
  ["one's own answer, from another device", post(10, 6, { createdBy: { id: ME } }), [10, 11, 12], 2],
  ['a conversation that is not listed', post(99, 7), [10, 11, 12], 2],
])('%s', (_case, arrived, order, unread) => {
  const after = receivePost(chats, arrived, ME);
  expect(after.map(({ id }) => id)).toEqual(order);
  expect(countUnread(after)).toBe(unread);
});

it('a conversation that has been read counts no more', () => {
  expect(countUnread(readConversation(chats, 10))).toBe(0);
});
