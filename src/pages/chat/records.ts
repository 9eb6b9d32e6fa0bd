import { readChatPost } from '../../records/chat-records';
import type { ChatTO, FileTO } from '../../records/records';

/** The conversation list is stored on the device under this key. */
export const CHAT_LIST_KEY = 'chatList';

export const MAX_GROUP_NAME_LENGTH = 100;

/** The label of an attachment without a text, by its `mimeType`. The server uses only these four values. */
export const attachmentLabels: Readonly<Record<string, string>> = {
  image: 'Foto',
  audio: 'Áudio',
  video: 'Vídeo',
  document: 'Documento',
};

/** The body of the request that sends a message. */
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
