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
  /** Missing for events that were created with the event form. */
  kind?: ShortMeetingResourceType;
  title: string;
  /** HTML. */
  description: string;
  location: string;
  /** An event without hours. It lasts from the start of its first day to the start of its last day. */
  dayEvent: boolean;
  start: number;
  end: number;
  creatorId: number;
  groupId?: number;
  /** An empty audience means everybody. */
  audience: TargetAudienceTO[];
  keywords: KeywordTO[];
  sendPush: boolean;
  /** The invited people and their responses, by the people's ids. */
  participants: Map<number, ParticipationStatus>;
  /** The ids of people whose badge was scanned at the entrance. */
  present: Set<number>;
  speakerIds?: number[];
  guests?: { name: string; photoS3?: string }[];
  /** Ids of companies. */
  sponsors?: number[];
  /** The address of the sponsors' banner. */
  banner?: string;
  /** The conference session that the item's creator has marked as a favourite. */
  sessionId?: number;
}

/** The events of the company and its groups, and meetings between two people. */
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

  /** Returns the events of the company or of a group. They take place today, or begin later. */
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

  /** The latest event comes first. */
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

  /** Returns the item that represents this conference session in the person's own agenda. */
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

  /** Only managers and the event's creator can confirm guests. */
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

  richText = (text: string): string => richText(this.company, text);
}
