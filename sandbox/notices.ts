import type { NotificationTO, PodTO } from '../src/records/records.ts';
import { noticeKinds } from './seed/notices.ts';
import type { Person } from './seed/people.ts';
import { createRandomGenerator } from './seed/random.ts';
import type { World } from './world.ts';

interface Notice extends NotificationTO {
  kind: string;
  unread: boolean;
}

/** Who sends a notification, and which record it opens. */
export interface NoticeOptions {
  from?: Person;
  resourceId?: number;
  parentId?: number;
  /** The text as HTML. Without it, the example text of the notification's kind is used. */
  label?: string;
}

/**
 * Each notification opens a record, such as an article. For one kind of notification, these functions look up the
 * records.
 */
export interface NoticeRecordLookup {
  /**
   * Returns the sender, the record and the text of a notification that the person could get. If a kind doesn't have
   * this function, its notifications use the example text from `seed/notices.ts`.
   */
  findExample?: (person: Person, world: World, from?: Person) => NoticeOptions | undefined;
  /** Returns whether the record still exists and the person has access to it. */
  hasRecord?: (resourceId: number, person: Person, world: World) => boolean;
}

const MINUTE_MS = 60_000;
/** The number of unread notifications that each person starts with. */
const INITIAL_UNREAD_COUNT = 4;

/** The notification centres of all people, each with the newest notification first. */
export class Notices {
  private readonly world: World;
  private readonly lists = new Map<number, Notice[]>();

  constructor(world: World) {
    this.world = world;
  }

  /** Leaves out notifications about records that the person can't see any more, for example after leaving a group. */
  listVisibleNotices(person: Person): Notice[] {
    return this.getAllNoticesOf(person).filter(
      ({ kind, resourceId }) =>
        !noticeKinds[kind].onlyPushed &&
        (this.findLookupForNoticeKind(kind)?.hasRecord?.(resourceId, person, this.world) ?? true),
    );
  }

  private getAllNoticesOf(person: Person): Notice[] {
    let list = this.lists.get(person.id);
    if (!list) {
      list = this.createInitialNotices(person);
      this.lists.set(person.id, list);
    }
    return list;
  }

  add(person: Person, kind: string, options: NoticeOptions = {}): NotificationTO {
    const notice = this.create(person, kind, {
      ...this.findExampleNotice(person, kind, options.from),
      ...options,
    });
    this.getAllNoticesOf(person).unshift(notice);
    return notice;
  }

  /** Marks the person's notifications about a record as read. */
  markAsRead(person: Person, entityType: string, resourceId: number): void {
    for (const notice of this.listVisibleNotices(person))
      if (notice.entityType === entityType && notice.resourceId === resourceId) notice.unread = false;
  }

  /** Counts all unread notifications, or those of a menu entry. `isCounted` may leave out some of their records. */
  countUnreadNotices(person: Person, podType?: string, isCounted = (_recordId: number) => true): number {
    return this.listVisibleNotices(person).filter(
      ({ unread, kind, resourceId }) =>
        unread && (podType === undefined || noticeKinds[kind].podType === podType) && isCounted(resourceId),
    ).length;
  }

  addUnreadCountsToMenu(person: Person, pods: readonly PodTO[]): PodTO[] {
    const own = new Map(
      this.world.features.flatMap(({ pods = [] }) =>
        pods.map(({ podType, countUnread }) => [podType, countUnread]),
      ),
    );
    return pods.map((pod) => ({
      ...pod,
      unread: own.get(pod.podType)?.(person, this.world) ?? this.countUnreadNotices(person, pod.podType),
      unreadMessage: 'novidade',
      unreadsMessage: 'novidades',
    }));
  }

  private createInitialNotices(person: Person): Notice[] {
    const { pick, number } = createRandomGenerator(person.id);
    const others = this.world.company.people.filter(({ id, active }) => active && id !== person.id);
    let age = 0;
    const known = Object.keys(noticeKinds).filter((kind) => {
      const example = this.findExampleNotice(person, kind);
      // People get no notification about their own actions, or about a request that doesn't exist.
      return example ? example.from !== person : !this.findLookupForNoticeKind(kind)?.findExample;
    });
    return known.map((kind, i) => {
      age += (5 + number(90) * i) * MINUTE_MS;
      return {
        ...this.create(person, kind, { from: pick(others), ...this.findExampleNotice(person, kind) }),
        createdOn: Date.now() - age,
        unread: i < INITIAL_UNREAD_COUNT,
      };
    });
  }

  private findLookupForNoticeKind(kind: string): NoticeRecordLookup | undefined {
    return this.world.features.find(({ notices }) => notices?.[kind])?.notices?.[kind];
  }

  private findExampleNotice(person: Person, kind: string, from?: Person): NoticeOptions | undefined {
    return this.findLookupForNoticeKind(kind)?.findExample?.(person, this.world, from);
  }

  private create(
    person: Person,
    kind: string,
    { from, resourceId = 1, parentId = 1, label }: NoticeOptions,
  ): Notice {
    const { resourceType, entityType, icon, action, automatic, ...texts } = noticeKinds[kind];
    return {
      kind,
      resourceType,
      entityType,
      resourceId,
      parentId,
      notificationAction: action,
      createdBy: from && !automatic ? this.world.company.toUserTO(from) : undefined,
      receiveUser: this.world.company.toUserTO(person),
      createdOn: Date.now(),
      icon,
      label: label ?? texts.label,
      unread: true,
    };
  }
}
