import { readChatPost } from '../../records/chat-records';
import type { ChatTO, FileTO } from '../../records/records';

/** Where the device keeps the list of conversations. */
export const CHAT_LIST = 'chatList';

/** Of a group. */
export const LONGEST_NAME = 100;

/** A message on its way to the server. */
export interface ChatPostCreateTO {
  chatId: number;
  content: string;
  attachment: FileTO;
}

export const readChat = (chat: ChatTO): ChatTO => ({
  ...chat,
  id: Number(chat.id),
  posts: chat.posts?.map(readChatPost),
  lastPost: chat.lastPost && readChatPost(chat.lastPost),
});
