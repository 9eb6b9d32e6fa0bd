import { isChatPostWrittenBy } from '../../../records/chat-records';
import type { ChatPostTO, ChatTO } from '../../../records/records';

const isNewestPostOfChat = ({ lastPost }: ChatTO, post: ChatPostTO): boolean =>
  !lastPost ||
  post.createdOn > lastPost.createdOn ||
  (post.createdOn === lastPost.createdOn && post.id > lastPost.id);

/**
 * Adds a new message to the list and moves its conversation to the top. Ignores messages that are older than the
 * conversation's last message.
 */
export function addPostToConversationList(
  chats: readonly ChatTO[],
  post: ChatPostTO,
  userId?: number,
): readonly ChatTO[] {
  const chat = chats.find(({ id }) => id === post.chatId);
  if (!chat || !isNewestPostOfChat(chat, post)) return chats;
  const unreadedPosts = (chat.unreadedPosts ?? 0) + (isChatPostWrittenBy(post, userId) ? 0 : 1);
  return [{ ...chat, lastPost: post, unreadedPosts }, ...chats.filter((other) => other !== chat)];
}

export const markConversationAsRead = (chats: readonly ChatTO[], chatId: number): readonly ChatTO[] =>
  chats.map((chat) =>
    chat.id === chatId && chat.lastPost
      ? { ...chat, lastPost: { ...chat.lastPost, readed: true }, unreadedPosts: 0 }
      : chat,
  );

export const updateConversationNameAndPicture = (
  chats: readonly ChatTO[],
  { id, name, logo, createdBy }: ChatTO,
): readonly ChatTO[] => chats.map((chat) => (chat.id === id ? { ...chat, name, logo, createdBy } : chat));

export const countUnreadPosts = (chats: readonly ChatTO[]): number =>
  chats.reduce((sum, { unreadedPosts = 0 }) => sum + unreadedPosts, 0);
