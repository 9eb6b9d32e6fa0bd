import type { ChatPostTO } from '../../../records/records';

/** Messages that one person sends within this time are displayed as a group, under one name and time. */
const MAX_GROUP_DURATION_MS = 5 * 60_000;

/** A message, and what begins with it: a day, the unread messages, or a group of messages by one person. */
export interface PostRow {
  id: number;
  post: ChatPostTO;
  /** The date is displayed above the message. */
  isFirstOfDay: boolean;
  /** The first message that was unread when the user opened the conversation. "Novas mensagens" is displayed above it. */
  isFirstUnread: boolean;
  /** Only the first message of a group displays its author's name and picture, and the time. */
  isFirstOfGroup: boolean;
}

const formatDay = ({ createdOn }: ChatPostTO): string => new Date(createdOn).toDateString();

export function createRows(posts: readonly ChatPostTO[], firstUnreadId?: number): PostRow[] {
  /** When the current group began. The group displays only this time, so it must end soon after it. */
  let groupBegan = 0;
  return posts.map((post, i) => {
    const previous = posts.at(i - 1);
    const isFirstOfDay = !i || !previous || formatDay(previous) !== formatDay(post);
    const isFirstUnread = post.id === firstUnreadId;
    const isFirstOfGroup =
      isFirstOfDay ||
      isFirstUnread ||
      previous.status === 'JOIN_LEAVE' ||
      previous.createdBy.id !== post.createdBy.id ||
      post.createdOn - groupBegan > MAX_GROUP_DURATION_MS;
    if (isFirstOfGroup) groupBegan = post.createdOn;
    // A pending message has no id yet, but `*row` needs one for each row.
    return { id: post.id || -i, post, isFirstOfDay, isFirstUnread, isFirstOfGroup };
  });
}
