import type { ChatPostTO } from '../../../records/records';

/** Messages that one person writes within this time stand together. */
const PAUSE = 5 * 60_000;

/** A message as the thread shows it. */
export interface Row {
  id: number;
  post: ChatPostTO;
  /** The first one of its day. */
  isNewDay: boolean;
  /** The first one that the user had not read when the thread was opened. */
  isFirstNew: boolean;
  /** Begins what its author says: the ones after it need no name. */
  isOpening: boolean;
}

const dayOf = ({ createdOn }: ChatPostTO): string => new Date(createdOn).toDateString();

export function rowsOf(posts: readonly ChatPostTO[], firstNewId?: number): Row[] {
  /** When the last opening was written: only there one sees the time. */
  let openedAt = 0;
  return posts.map((post, i) => {
    const before = posts.at(i - 1);
    const isNewDay = !i || !before || dayOf(before) !== dayOf(post);
    const isFirstNew = post.id === firstNewId;
    const isOpening =
      isNewDay ||
      isFirstNew ||
      before.status === 'JOIN_LEAVE' ||
      before.createdBy.id !== post.createdBy.id ||
      post.createdOn - openedAt > PAUSE;
    if (isOpening) openedAt = post.createdOn;
    // One on its way has no id yet.
    return { id: post.id || -i, post, isNewDay, isFirstNew, isOpening };
  });
}
