import type { ChatPostTO } from '../../../records/records';
import { lettersOf } from '../../../shared/text/safe-html';

type Moment = Pick<ChatPostTO, 'id' | 'createdOn'>;

/** A message in the thread. Its key stays when the server's copy takes the place of what was sent. */
export interface ThreadPost extends ChatPostTO {
  key: number;
  /** Of one on its way: the newest message that the server had before. Missing until its turn has come. */
  after?: Moment;
  /** The server has taken it, though its copy may be lost on the way. */
  isTaken?: boolean;
}

export const isPending = ({ id }: ChatPostTO): boolean => !id;

const byTime = (one: Moment, other: Moment): number => one.createdOn - other.createdOn || one.id - other.id;

/** Whether the server's message is what was sent from here. */
export const isCopy = (post: ChatPostTO, sent: ThreadPost): boolean =>
  post.myPost &&
  // An old message may say the same.
  !!sent.after &&
  byTime(post, sent.after) > 0 &&
  (post.attachment?.id ?? 0) === (sent.attachment?.id ?? 0) &&
  lettersOf(post.content ?? '') === lettersOf(sent.content ?? '');

/**
 * Brings messages from the server into a thread, whichever way they came: a page, a newer page, the websocket.
 * Each stands there once, oldest first, and what the server has not taken yet stands last.
 */
export function mergePosts(shown: readonly ThreadPost[], arrived: readonly ChatPostTO[]): ThreadPost[] {
  const pending = shown.filter(isPending);
  const posts = new Map(shown.filter((post) => !isPending(post)).map((post) => [post.id, post]));
  for (const post of arrived) {
    const known = posts.get(post.id);
    const copied = known ? -1 : pending.findIndex((sent) => isCopy(post, sent));
    const [sent] = copied < 0 ? [] : pending.splice(copied, 1);
    const { key } = known ?? sent ?? { key: post.id };
    posts.set(post.id, { ...post, key });
  }
  return [...[...posts.values()].sort(byTime), ...pending];
}
