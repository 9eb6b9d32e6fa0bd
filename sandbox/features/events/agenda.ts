import type {
  EventParticipantTO,
  EventTO,
  ParticipationStatus,
  ShortMeetingResourceType,
} from '../../../src/pages/agenda/records.ts';
import type { KeywordTO, TargetAudienceTO } from '../../../src/records/records.ts';
import { COMPANY_TIME_BEHIND_UTC_MS, DAY_MS, getDayStart } from '../../clock.ts';
import type { Company } from '../../company.ts';
import { ContentStore, getNextId, omitEmptyList } from '../../content-store.ts';
import { ReadLog } from '../../read-log.ts';
import { toRichText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExampleEvents } from './seed.ts';

const statusCaptions = { ACCEPTED: 'Confirmado', PENDING: 'Pendente', DECLINED: 'Ausente' } as const;
const months = 'JAN FEV MAR ABR MAI JUN JUL AGO SET OUT NOV DEZ'.split(' ');

export interface AgendaItem {
  id: number;
  /** Missing for events that were created with the event form. */
  kind?: ShortMeetingResourceType;
  title: string;
  /** HTML. */
  description: string;
  location: string;
  /**
   * True if the event lasts whole days. Then `start` is midnight at the beginning of the first day, and `end` is
   * midnight at the beginning of the last day.
   */
  dayEvent: boolean;
  start: number;
  end: number;
  creatorId: number;
  groupId?: number;
  /** An empty audience means everybody. */
  audience: TargetAudienceTO[];
  keywords: KeywordTO[];
  sendPush: boolean;
  /** Each participant's answer to the invitation, by the person's id. */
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

/** Stores the events of the company and its groups, and meetings between two people. */
export class AgendaStore extends ContentStore<AgendaItem> {
  protected readonly notFoundMessage = 'Este evento não existe mais';
  readonly all: AgendaItem[];
  /** Kept so that notifications about them stay visible. */
  readonly cancelledEvents: AgendaItem[] = [];
  private readonly company: Company;
  private readonly readings: ReadLog;
  private readonly favorites = new Map<number, Set<number>>();

  constructor(world: World) {
    super();
    this.company = world.company;
    this.readings = world.get(ReadLog);
    this.all = createExampleEvents(world.company);
    for (const item of this.all.filter(({ id }) => id % 4 === 0))
      this.readings.addReaderOfContent('event', item.id, 1);
    const talk = this.all.find(({ kind }) => kind === 'meetingConferenceFavorite');
    this.favorites.set(1, new Set(talk && [talk.id]));
  }

  /**
   * Returns today's events if `isToday` is true, otherwise the events from tomorrow on. Groups are an exception: their
   * page has only one list, so it also contains today's events if `isToday` is false.
   */
  listTodaysOrLaterEvents(person: Person, isToday: boolean, groupId?: number): AgendaItem[] {
    const [today, tomorrow] = [getDayStart(), getDayStart(1)];
    return this.all
      .filter((item) => item.groupId === groupId && this.isVisibleTo(item, person))
      .filter((item) =>
        isToday
          ? item.start < tomorrow && item.end + (item.dayEvent ? DAY_MS : 0) > today
          : groupId !== undefined
            ? item.end + (item.dayEvent ? DAY_MS : 0) > today
            : item.start >= tomorrow,
      )
      .sort((one, other) => one.start - other.start);
  }

  /** The latest event comes first. */
  listEventsVisibleTo(person: Person): AgendaItem[] {
    return this.all
      .filter((item) => this.isVisibleTo(item, person))
      .sort((one, other) => other.start - one.start);
  }

  listFavoriteEvents(person: Person): AgendaItem[] {
    const ids = this.getFavoriteEventIds(person);
    return this.all
      .filter((item) => ids.has(item.id) && this.isVisibleTo(item, person))
      .sort((one, other) => one.start - other.start);
  }

  getFavoriteEventIds({ id }: Person): Set<number> {
    let ids = this.favorites.get(id);
    if (!ids) this.favorites.set(id, (ids = new Set()));
    return ids;
  }

  /** Returns the item that represents this conference session in the person's own agenda. */
  findSessionItem = (person: Person, sessionId: number): AgendaItem | undefined =>
    this.all.find((item) => item.sessionId === sessionId && this.isVisibleTo(item, person));

  addSessionItem(
    person: Person,
    session: Pick<AgendaItem, 'sessionId' | 'title' | 'description' | 'location' | 'start' | 'end'>,
  ): void {
    const item = this.addEvent({
      ...session,
      kind: 'meetingConferenceFavorite',
      dayEvent: false,
      creatorId: person.id,
      audience: [],
      keywords: [],
      sendPush: false,
      participants: new Map(),
    });
    this.getFavoriteEventIds(person).add(item.id);
  }

  /** Throws an error unless the person has created the event or has permission to manage all events. */
  getEventIfUserCanManageIt(id: number, person: Person): AgendaItem {
    const item = this.getContentVisibleTo(id, person);
    if (item.creatorId !== person.id) this.company.requirePermission(person, 'MANAGER_EVENTS');
    return item;
  }

  addEvent(item: Omit<AgendaItem, 'id' | 'present'>): AgendaItem {
    const added = {
      ...item,
      id: getNextId(this.all),
      present: new Set<number>(),
    };
    this.all.push(added);
    return added;
  }

  isVisibleTo(item: AgendaItem, person: Person): boolean {
    const { kind, groupId, audience, participants, creatorId, sessionId } = item;
    if (creatorId === person.id || participants.has(person.id)) return true;
    if (kind === 'meetingConnect' || sessionId) return false;
    if (groupId !== undefined) return this.company.isGroupMember(person, groupId);
    return (
      !audience.length ||
      this.company.isInAudience(person, audience) ||
      this.company.hasPermission(person, 'MANAGER_EVENTS')
    );
  }

  toParticipantTOs({ participants }: AgendaItem): EventParticipantTO[] {
    return [...participants].flatMap(([id, status]) => {
      const person = this.company.findPerson(id);
      return person ? [{ user: this.company.toUserTO(person), name: person.name, status }] : [];
    });
  }

  toEventTO(item: AgendaItem, reader: Person): EventTO {
    const { company } = this;
    const { id, kind, title, location, dayEvent, start, end, keywords, audience, sendPush } = item;
    const creator = company.findPerson(item.creatorId);
    const status = item.participants.get(reader.id);
    const read = this.readings.hasPersonRead('event', id, reader.id);
    const day = new Date(start - COMPANY_TIME_BEHIND_UTC_MS);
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
      participationStatusString: status && statusCaptions[status],
      requireConfirmation: item.participants.size > 0,
      newEntity: !read,
      read,
      favorite: this.getFavoriteEventIds(reader).has(id),
      createdBy: creator && company.toUserTO(creator),
      workGroupTO: company.toGroupTO(item.groupId),
      workGroupEntity: item.groupId !== undefined,
      keywords: omitEmptyList(keywords),
      sponsors: omitEmptyList(sponsors.map(({ name, logo }) => ({ name, photoS3: logo }))),
      eventBannerSponsors: item.banner ? { path: company.toAbsoluteUrl(item.banner) } : undefined,
      speakersUser: item.speakerIds && company.toUserTOs(item.speakerIds),
      externalGuest: item.guests,
      participants: omitEmptyList(this.toParticipantTOs(item)),
      sendPush,
      wrapperList: audience,
    };
  }

  toRichText = (text: string): string => toRichText(this.company, text);
}
