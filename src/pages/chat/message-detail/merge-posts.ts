import type { ChatPostTO } from '../../../records/records';

/** Adds messages from the server to the displayed messages. The result contains each message once, oldest first. */
export const mergeDisplayedAndReceivedPosts = (
  displayedPosts: readonly ChatPostTO[],
  receivedPosts: readonly ChatPostTO[],
): ChatPostTO[] =>
  [...new Map([...displayedPosts, ...receivedPosts].map((post) => [post.id, post])).values()].sort(
    (one, other) => one.createdOn - other.createdOn || one.id - other.id,
  );
