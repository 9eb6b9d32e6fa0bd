import { isBy } from '../../../records/chat-records';
import type { ChatPostTO, ChatTO } from '../../../records/records';

const isNews = ({ lastPost }: ChatTO, post: ChatPostTO): boolean =>
  !lastPost ||
  post.createdOn > lastPost.createdOn ||
  (post.createdOn === lastPost.createdOn && post.id > lastPost.id);

/** The conversations after a message: the one that got it comes first. One that has it already stays as it is. */
export function receivePost(chats: readonly ChatTO[], post: ChatPostTO, userId?: number): readonly ChatTO[] {
  const chat = chats.find(({ id }) => id === post.chatId);
  if (!chat || !isNews(chat, post)) return chats;
  const unreadedPosts = (chat.unreadedPosts ?? 0) + (isBy(post, userId) ? 0 : 1);
  return [{ ...chat, lastPost: post, unreadedPosts }, ...chats.filter((other) => other !== chat)];
}

export const readConversation = (chats: readonly ChatTO[], chatId: number): readonly ChatTO[] =>
  chats.map((chat) =>
    chat.id === chatId && chat.lastPost
      ? { ...chat, lastPost: { ...chat.lastPost, readed: true }, unreadedPosts: 0 }
      : chat,
  );

/** Its name and picture; a partner's picture is their own. */
export const renameConversation = (
  chats: readonly ChatTO[],
  { id, name, logo, createdBy }: ChatTO,
): readonly ChatTO[] => chats.map((chat) => (chat.id === id ? { ...chat, name, logo, createdBy } : chat));

export const countUnread = (chats: readonly ChatTO[]): number =>
  chats.reduce((sum, { unreadedPosts = 0 }) => sum + unreadedPosts, 0);
