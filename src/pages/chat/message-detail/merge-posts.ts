import type { ChatPostTO } from '../../../records/records';

/** Adds messages from the server to the displayed messages. The result contains each message once, oldest first. */
export const mergePosts = (shown: readonly ChatPostTO[], arrived: readonly ChatPostTO[]): ChatPostTO[] =>
  [...new Map([...shown, ...arrived].map((post) => [post.id, post])).values()].sort(
    (one, other) => one.createdOn - other.createdOn || one.id - other.id,
  );
