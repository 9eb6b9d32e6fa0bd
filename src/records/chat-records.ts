import type { ChatPostTO, TypingTO } from './records';

/** A record from the websocket: numbers and booleans may be strings, and fields may be missing. */
type Received<Row> = { [Key in keyof Row]?: Row[Key] | string | null };

const flag = (value: unknown): boolean => value === true || value === 'true';

export const readChatPost = (post: Received<ChatPostTO>): ChatPostTO => ({
  ...(post as ChatPostTO),
  id: Number(post.id ?? 0),
  chatId: Number(post.chatId ?? 0),
  createdBy: { ...(post as ChatPostTO).createdBy, id: Number((post as ChatPostTO).createdBy?.id ?? 0) },
  createdOn: Number(post.createdOn) || Date.now(),
  readed: flag(post.readed),
  myPost: flag(post.myPost),
});

export const isBy = ({ myPost, createdBy }: ChatPostTO, userId?: number): boolean =>
  myPost || createdBy.id === userId;

export const readTyping = (signal: object): TypingTO => {
  const { chatId, typing, label } = signal as Received<TypingTO>;
  return { chatId: Number(chatId ?? 0), typing: flag(typing), label: label ?? '' };
};
