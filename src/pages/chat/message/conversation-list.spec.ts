import { expect, it } from 'vitest';
import { normalizeChatPost } from '../../../records/chat-records';
import { addPostToConversationList, countUnreadPosts, markConversationAsRead } from './conversation-list';

const ME = 1;
const post = (chatId: number, id: number, fields = {}) =>
  normalizeChatPost({ id, chatId, createdOn: id * 1000, createdBy: { id: 2 }, ...fields });
const chats = [
  { id: 10, lastPost: post(10, 5), unreadedPosts: 2 },
  { id: 11, lastPost: post(11, 4) },
  { id: 12 },
];

it.each([
  ['a new message moves its conversation to the top of the list', post(11, 6), [11, 10, 12], 3],
  [
    'the first message of a conversation moves the conversation to the top of the list',
    post(12, 1),
    [12, 10, 11],
    3,
  ],
  ['a message that arrives twice is counted only once as unread', post(10, 5), [10, 11, 12], 2],
  ['a message that is older than the last message does not change the list', post(10, 3), [10, 11, 12], 2],
  [
    "the user's own message from another device is not counted as unread",
    post(10, 6, { createdBy: { id: ME } }),
    [10, 11, 12],
    2,
  ],
  ['a message of an unknown conversation does not change the list', post(99, 7), [10, 11, 12], 2],
])('%s', (_case, arrived, order, unread) => {
  const after = addPostToConversationList(chats, arrived, ME);
  expect(after.map(({ id }) => id)).toEqual(order);
  expect(countUnreadPosts(after)).toBe(unread);
});

it('after the user reads a conversation, its messages are no longer counted as unread', () => {
  expect(countUnreadPosts(markConversationAsRead(chats, 10))).toBe(0);
});
