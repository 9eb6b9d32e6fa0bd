import { expect, it } from 'vitest';
import { readChatPost } from '../../../records/chat-records';
import { addPost, countUnread, markConversationRead } from './inbox';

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
  ['the first message of a conversation moves it to the top', post(12, 1), [12, 10, 11], 3],
  ['a message that arrives twice is counted once', post(10, 5), [10, 11, 12], 2],
  ['a message that arrives after a newer one changes nothing', post(10, 3), [10, 11, 12], 2],
  [
    "the user's own message from another device is not counted as unread",
    post(10, 6, { createdBy: { id: ME } }),
    [10, 11, 12],
    2,
  ],
  ['a message of a conversation that is not in the list changes nothing', post(99, 7), [10, 11, 12], 2],
])('%s', (_case, arrived, order, unread) => {
  const after = addPost(chats, arrived, ME);
  expect(after.map(({ id }) => id)).toEqual(order);
  expect(countUnread(after)).toBe(unread);
});

it('the messages of a conversation are no longer counted as unread once it has been read', () => {
  expect(countUnread(markConversationRead(chats, 10))).toBe(0);
});
