import type { ChatPostTO } from '../../../records/records';

/**
 * Brings messages from the server into a conversation, whichever way they came: a page, a newer page, the websocket.
 * Each stands there once, oldest first.
 */
export const mergePosts = (shown: readonly ChatPostTO[], arrived: readonly ChatPostTO[]): ChatPostTO[] =>
  [...new Map([...shown, ...arrived].map((post) => [post.id, post])).values()].sort(
    (one, other) => one.createdOn - other.createdOn || one.id - other.id,
  );
