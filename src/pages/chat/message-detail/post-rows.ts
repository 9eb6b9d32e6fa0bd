import type { ChatPostTO } from '../../../records/records';

/** Messages that a person sends within this time are displayed as a message group, with one name and one time. */
const MAX_MESSAGE_GROUP_DURATION_MS = 5 * 60_000;

/** A message in the list, with the headings that are displayed above the message. */
export interface PostRow {
  id: number;
  post: ChatPostTO;
  /** True if the date is displayed above the message. */
  isFirstOfDay: boolean;
  /** True if "Novas mensagens" is displayed above the message, because the message was the first unread one. */
  isFirstUnread: boolean;
  /** True if the author's name and picture and the time are displayed with the message. */
  isFirstOfGroup: boolean;
}

const formatPostDay = ({ createdOn }: ChatPostTO): string => new Date(createdOn).toDateString();

export function createPostRows(posts: readonly ChatPostTO[], firstUnreadId?: number): PostRow[] {
  /** When the first message of the current message group was sent. */
  let groupBegan = 0;
  return posts.map((post, i) => {
    const previous = posts.at(i - 1);
    const isFirstOfDay = !i || !previous || formatPostDay(previous) !== formatPostDay(post);
    const isFirstUnread = post.id === firstUnreadId;
    const isFirstOfGroup =
      isFirstOfDay ||
      isFirstUnread ||
      previous.status === 'JOIN_LEAVE' ||
      previous.createdBy.id !== post.createdBy.id ||
      post.createdOn - groupBegan > MAX_MESSAGE_GROUP_DURATION_MS;
    if (isFirstOfGroup) groupBegan = post.createdOn;
    // Pending messages have the id 0, but `*row` needs a different id for each row.
    return { id: post.id || -i, post, isFirstOfDay, isFirstUnread, isFirstOfGroup };
  });
}
