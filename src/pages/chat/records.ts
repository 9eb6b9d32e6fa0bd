import { readChatPost } from '../../records/chat-records';
import type { ChatTO, FileTO } from '../../records/records';

/** Where the device keeps the list of conversations. */
export const CHAT_LIST = 'chatList';

/** Of a group. */
export const LONGEST_NAME = 100;

/** What an attachment is called, by the server's word for its kind. */
export const kindNames: Readonly<Record<string, string>> = {
  image: 'Foto',
  audio: 'Áudio',
  video: 'Vídeo',
  document: 'Documento',
};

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
