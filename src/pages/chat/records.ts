import { normalizeChatPost } from '../../records/chat-records';
import type { ChatTO, FileTO } from '../../records/records';

export const CHAT_LIST_STORAGE_KEY = 'chatList';

export const MAX_GROUP_NAME_LENGTH = 100;

/** The labels of attachments without a text, by the server's `mimeType`. */
export const attachmentLabels: Readonly<Record<string, string>> = {
  image: 'Foto',
  audio: 'Áudio',
  video: 'Vídeo',
  document: 'Documento',
};

/** The request body for sending a message. */
export interface ChatPostCreateTO {
  chatId: number;
  content: string;
  attachment: FileTO;
}

export const normalizeConversation = (chat: ChatTO): ChatTO => ({
  ...chat,
  id: Number(chat.id),
  posts: chat.posts?.map(normalizeChatPost),
  lastPost: chat.lastPost && normalizeChatPost(chat.lastPost),
});
