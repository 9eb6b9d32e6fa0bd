import type {
  EventParticipantTO,
  EventTO,
  ParticipationStatus,
  ShortMeetingResourceType,
} from '../../../src/pages/agenda/records.ts';
import type { KeywordTO, TargetAudienceTO } from '../../../src/records/records.ts';
import { DAY, dayStart, OFFSET } from '../../clock.ts';
import type { Company } from '../../company.ts';
import { ContentStore, nextId, orUndefined } from '../../content-store.ts';
import { ReadLog } from '../../read-log.ts';
import { richText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { seedItems } from './seed.ts';

const captions = { ACCEPTED: 'Confirmado', PENDING: 'Pendente', DECLINED: 'Ausente' } as const;
const months = 'JAN FEV MAR ABR MAI JUN JUL AGO SET OUT NOV DEZ'.split(' ');

export interface Item {
  id: number;
  /** Missing on what comes from the event form. */
  kind?: ShortMeetingResourceType;
  title: string;
  /** Rich text. */
  description: string;
  location: string;
  /** Lasts from the beginning of its first day to that of its last. */
  dayEvent: boolean;
  start: number;
  end: number;
  creatorId: number;
  groupId?: number;
  /** Whom it is for; an empty audience stands for everybody. */
  audience: TargetAudienceTO[];
  keywords: KeywordTO[];
  sendPush: boolean;
  /** People who are asked to confirm, by id, with what they have answered. */
  participants: Map<number, ParticipationStatus>;
  /** Whose badge was read at the door. */
  present: Set<number>;
  speakerIds?: number[];
  guests?: { name: string; photoS3?: string }[];
  /** Companies, by id. */
  sponsors?: number[];
  /** The address of their picture. */
  banner?: string;
  /** The session of the conference that its creator keeps as a favourite. */
  sessionId?: number;
}

/** All that people are invited to: the company's events, those of its groups, and meetings between two. */
export class Agenda extends ContentStore<Item> {
  protected readonly notFoundMessage = 'Este evento não existe mais';
  readonly all: Item[];
  private readonly company: Company;
  private readonly readings: ReadLog;
  private readonly favorites = new Map<number, Set<number>>();

  constructor(world: World) {
    super();
    this.company = world.company;
    this.readings = world.get(ReadLog);
    this.all = seedItems(world.company);
    for (const item of this.all.filter(({ id }) => id % 4 === 0)) this.readings.add('event', item.id, 1);
    const talk = this.all.find(({ kind }) => kind === 'meetingConferenceFavorite');
    this.favorites.set(1, new Set(talk && [talk.id]));
  }

  /** The company's agenda, or a group's: what goes on today, or begins later. */
  list(person: Person, isToday: boolean, groupId?: number): Item[] {
    const [today, tomorrow] = [dayStart(), dayStart(1)];
    return this.all
      .filter((item) => item.groupId === groupId && this.isVisible(item, person))
      .filter((item) =>
        isToday
          ? item.start < tomorrow && item.end + (item.dayEvent ? DAY : 0) > today
          : groupId !== undefined
            ? item.end + (item.dayEvent ? DAY : 0) > today
            : item.start >= tomorrow,
      )
      .sort((one, other) => one.start - other.start);
  }

  /** The latest first. */
  visibleTo(person: Person): Item[] {
    return this.all
      .filter((item) => this.isVisible(item, person))
      .sort((one, other) => other.start - one.start);
  }

  listFavorites(person: Person): Item[] {
    const ids = this.favoritesOf(person);
    return this.all
      .filter((item) => ids.has(item.id) && this.isVisible(item, person))
      .sort((one, other) => one.start - other.start);
  }

  favoritesOf({ id }: Person): Set<number> {
    let ids = this.favorites.get(id);
    if (!ids) this.favorites.set(id, (ids = new Set()));
    return ids;
  }

  /** What somebody's own agenda has of a session of the conference. */
  kept = (person: Person, sessionId: number): Item | undefined =>
    this.all.find((item) => item.sessionId === sessionId && this.isVisible(item, person));

  keep(
    person: Person,
    session: Pick<Item, 'sessionId' | 'title' | 'description' | 'location' | 'start' | 'end'>,
  ): void {
    const item = this.add({
      ...session,
      kind: 'meetingConferenceFavorite',
      dayEvent: false,
      creatorId: person.id,
      audience: [],
      keywords: [],
      sendPush: false,
      participants: new Map(),
    });
    this.favoritesOf(person).add(item.id);
  }

  /** Those who may let people in: managers, and whoever created the event. */
  findOwn(id: number, person: Person): Item {
    const item = this.find(id, person);
    if (item.creatorId !== person.id) this.company.requireManager(person, 'MANAGER_EVENTS');
    return item;
  }

  add(item: Omit<Item, 'id' | 'present'>): Item {
    const added = {
      ...item,
      id: nextId(this.all),
      present: new Set<number>(),
    };
    this.all.push(added);
    return added;
  }

  isVisible(item: Item, person: Person): boolean {
    const { kind, groupId, audience, participants, creatorId, sessionId } = item;
    if (creatorId === person.id || participants.has(person.id)) return true;
    if (kind === 'meetingConnect' || sessionId) return false;
    if (groupId !== undefined) return this.company.isMember(person, groupId);
    return (
      !audience.length ||
      this.company.isInAudience(person, audience) ||
      this.company.isManager(person, 'MANAGER_EVENTS')
    );
  }

  participantTOs({ participants }: Item): EventParticipantTO[] {
    return [...participants].flatMap(([id, status]) => {
      const person = this.company.findPerson(id);
      return person ? [{ user: this.company.toUserTO(person), name: person.name, status }] : [];
    });
  }

  eventTO(item: Item, reader: Person): EventTO {
    const { company } = this;
    const { id, kind, title, location, dayEvent, start, end, keywords, audience, sendPush } = item;
    const creator = company.findPerson(item.creatorId);
    const status = item.participants.get(reader.id);
    const read = this.readings.has('event', id, reader.id);
    const day = new Date(start - OFFSET);
    const sponsors = company.toCompanyTOs().filter((company) => item.sponsors?.includes(company.id));
    return {
      id,
      title,
      description: item.description,
      location,
      dayEvent,
      startDateString: new Date(start).toISOString(),
      endDateString: new Date(end).toISOString(),
      startHour: new Date(start).toISOString(),
      endHour: new Date(end).toISOString(),
      startDayString: String(day.getUTCDate()).padStart(2, '0'),
      startMonthString: months[day.getUTCMonth()],
      shortResourceType: kind && kind !== 'event' ? 'meeting' : 'event',
      shortMeetingResourceType: kind,
      participationStatus: status,
      participationStatusString: status && captions[status],
      requireConfirmation: item.participants.size > 0,
      newEntity: !read,
      read,
      favorite: this.favoritesOf(reader).has(id),
      createdBy: creator && company.toUserTO(creator),
      workGroupTO: company.toGroupTO(item.groupId),
      workGroupEntity: item.groupId !== undefined,
      keywords: orUndefined(keywords),
      sponsors: orUndefined(sponsors.map(({ name, logo }) => ({ name, photoS3: logo }))),
      eventBannerSponsors: item.banner ? { path: company.toAbsoluteUrl(item.banner) } : undefined,
      speakersUser: item.speakerIds && company.toUserTOs(item.speakerIds),
      externalGuest: item.guests,
      participants: orUndefined(this.participantTOs(item)),
      sendPush,
      wrapperList: audience,
    };
  }

  /** Typed text as the detail shows it. */
  richText = (text: string): string => richText(this.company, text);
}
