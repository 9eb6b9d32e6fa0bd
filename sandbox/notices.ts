import type { NotificationTO, PodTO } from '../src/records/records.ts';
import { noticeKinds } from './seed/notices.ts';
import type { Person } from './seed/people.ts';
import { createRandom } from './seed/random.ts';
import type { World } from './world.ts';

interface Notice extends NotificationTO {
  kind: string;
  unread: boolean;
}

/** Whose doing a notice tells of, and which item it leads to. */
export interface NoticeOptions {
  from?: Person;
  resourceId?: number;
  parentId?: number;
  /** What it says, as HTML, in place of the kind's own example. */
  label?: string;
}

/** The items that notices of one kind tell of. */
export interface NoticeSource {
  /** One that the person could be told of, if need be somebody's own. Without it the kind's own example serves. */
  example?: (person: Person, world: World, from?: Person) => NoticeOptions | undefined;
  /** Whether the item is still there for the person. */
  has?: (resourceId: number, person: Person, world: World) => boolean;
}

const MINUTE = 60_000;
/** Of the notices that a person starts with. */
const UNREAD = 4;

/** What each person has been told of, newest first. */
export class Notices {
  private readonly world: World;
  private readonly lists = new Map<number, Notice[]>();

  constructor(world: World) {
    this.world = world;
  }

  /** Who has left a group, say, is no longer told what was written there. */
  listFor(person: Person): Notice[] {
    return this.all(person).filter(
      ({ kind, resourceId }) =>
        !noticeKinds[kind].onlyPushed && (this.source(kind)?.has?.(resourceId, person, this.world) ?? true),
    );
  }

  private all(person: Person): Notice[] {
    let list = this.lists.get(person.id);
    if (!list) {
      list = this.seed(person);
      this.lists.set(person.id, list);
    }
    return list;
  }

  add(person: Person, kind: string, options: NoticeOptions = {}): NotificationTO {
    const notice = this.create(person, kind, { ...this.example(person, kind, options.from), ...options });
    this.all(person).unshift(notice);
    return notice;
  }

  countUnread(person: Person, podType?: string): number {
    return this.listFor(person).filter(
      ({ unread, kind }) => unread && (podType === undefined || noticeKinds[kind].podType === podType),
    ).length;
  }

  /** The pods with this person's counters. */
  count(person: Person, pods: readonly PodTO[]): PodTO[] {
    const own = new Map(
      this.world.features.flatMap(({ pods = [] }) => pods.map(({ podType, unread }) => [podType, unread])),
    );
    return pods.map((pod) => ({
      ...pod,
      unread: own.get(pod.podType)?.(person, this.world) ?? this.countUnread(person, pod.podType),
      unreadMessage: 'novidade',
      unreadsMessage: 'novidades',
    }));
  }

  private seed(person: Person): Notice[] {
    const { pick, number } = createRandom(person.id);
    const others = this.world.company.people.filter(({ id, active }) => active && id !== person.id);
    let age = 0;
    const known = Object.keys(noticeKinds).filter((kind) => {
      const example = this.example(person, kind);
      // Nobody is told of what they did themselves, nor of a request that doesn't exist.
      return example ? example.from !== person : !this.source(kind)?.example;
    });
    return known.map((kind, i) => {
      age += (5 + number(90) * i) * MINUTE;
      return {
        ...this.create(person, kind, { from: pick(others), ...this.example(person, kind) }),
        createdOn: Date.now() - age,
        unread: i < UNREAD,
      };
    });
  }

  private source(kind: string): NoticeSource | undefined {
    return this.world.features.find(({ notices }) => notices?.[kind])?.notices?.[kind];
  }

  private example(person: Person, kind: string, from?: Person): NoticeOptions | undefined {
    return this.source(kind)?.example?.(person, this.world, from);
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
