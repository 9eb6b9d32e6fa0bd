import type { ChatPostTO, TypingTO, UserTO } from './records';

/** A record as the websocket sends it: numbers and booleans may be strings, and fields may be missing. */
type WebsocketRecord<Row> = { [Key in keyof Row]?: Row[Key] | string | null };

const readWebsocketBoolean = (value: unknown): boolean => value === true || value === 'true';

export const normalizeChatPost = (post: WebsocketRecord<ChatPostTO>): ChatPostTO => ({
  ...(post as ChatPostTO),
  id: Number(post.id ?? 0),
  chatId: Number(post.chatId ?? 0),
  createdBy: { ...(post as ChatPostTO).createdBy, id: Number((post as ChatPostTO).createdBy?.id ?? 0) },
  createdOn: Number(post.createdOn) || Date.now(),
  readed: readWebsocketBoolean(post.readed),
  myPost: readWebsocketBoolean(post.myPost),
});

export const normalizeOnlineUsers = (users: readonly WebsocketRecord<UserTO>[]): UserTO[] =>
  users.map((user) => ({ ...(user as UserTO), id: Number(user.id) }));

export const isChatPostWrittenBy = ({ myPost, createdBy }: ChatPostTO, userId?: number): boolean =>
  myPost || createdBy.id === userId;

export const normalizeTypingStatus = (websocketRecord: object): TypingTO => {
  const { chatId, typing, label } = websocketRecord as WebsocketRecord<TypingTO>;
  return { chatId: Number(chatId ?? 0), typing: readWebsocketBoolean(typing), label: label ?? '' };
};
