import type {
  AnswerAvaliationTO,
  MeetingAvaliationTO,
  MeetingSlotTO,
  MeetingSponsorTO,
  MeetingTO,
} from '../../../src/pages/conference/records.ts';
import type { UserTO } from '../../../src/records/records.ts';
import { getDayStart, HOUR_MS } from '../../clock.ts';
import type { Company } from '../../company.ts';
import { HttpError } from '../../feature.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { World } from '../../world.ts';
import { evaluationAnswers, sponsors, talks } from './seed.ts';

/** A person has one id as a user of the app and another one as a guest of the conference. */
export const toConferenceGuestId = (personId: number) => 1_000 + personId;
export const toWalkInGuestId = (personId: number) => 5_000 + personId;

const RESERVED_EVALUATION_IDS_PER_SESSION = 1_000;

/** A person's seat at a session, or half-hour meeting with a sponsor. */
interface Appointment {
  id: number;
  personId: number;
  isPresent: boolean;
}

export interface Session {
  id: number;
  meetingId: number;
  talk: (typeof talks)[number];
  start: number;
  end: number;
  seats: number;
  speakerIds: number[];
  appointments: Appointment[];
  /** The ids of people who attended the session without having a seat. */
  extras: Set<number>;
  /** The ratings of the session, by the id of the person who gave the rating. */
  ratings: Map<number, { stars: number; note: string }>;
}

interface GivenAnswer {
  answer: AnswerAvaliationTO;
  detailedAnswer?: AnswerAvaliationTO;
}

export interface SponsorMeeting extends Appointment {
  sponsorId: number;
  slotId: number;
  leftOn?: number;
  /** The answers of both sides in the evaluation of the meeting. */
  guestAnswer?: GivenAnswer;
  sponsorAnswer?: GivenAnswer;
}

interface Sponsor {
  id: number;
  personId: number;
  companyId: number;
  category: string;
  slots: MeetingSlotTO[];
  /** The number of times that each person visited the sponsor without an appointment, by the person's id. */
  visits: Map<number, number>;
}

const formatInCompanyTime = (time: number, form: Intl.DateTimeFormatOptions) =>
  new Date(time).toLocaleString('pt-BR', { timeZone: 'America/Sao_Paulo', ...form });
export const formatShortDate = (time: number) => formatInCompanyTime(time, { dateStyle: 'short' });
export const formatTimeOfDay = (time: number) => formatInCompanyTime(time, { timeStyle: 'short' });

const formatStartAndEnd = (start: number, end: number) =>
  `${formatShortDate(start)} ${formatTimeOfDay(start)} - ${formatTimeOfDay(end)}`;

/**
 * A made-up conference that is taking place when the sandbox starts, with its sessions, sponsors, guests and
 * evaluations.
 */
export class Conference {
  readonly meetings: MeetingTO[] = [
    { id: 1, title: 'Convenção Serra Clara' },
    { id: 2, title: 'Fórum de Fornecedores' },
  ];
  readonly sessions: Session[];
  readonly sponsors: Sponsor[];
  readonly sponsorMeetings: SponsorMeeting[] = [];
  readonly answers: AnswerAvaliationTO[];
  /** The ids of people who are invited without a seat. */
  readonly freePersonIds: number[];
  /** True while sponsors accept visits without an appointment. */
  areUnscheduledVisitsAllowed = true;
  /** The check-ins that the app has reported to the audit log, for example "conference/101/ADICIONAR". */
  readonly auditLog: string[] = [];
  private readonly company: Company;

  constructor({ company }: World) {
    this.company = company;
    const { number, pick } = createRandomGenerator(2_711);
    const now = Math.floor(Date.now() / (HOUR_MS / 2)) * (HOUR_MS / 2);
    const ids = company.people.filter(({ active }) => active).map(({ id }) => id);
    const guestIds = ids.filter((id) => id <= 100);
    this.freePersonIds = ids.filter((id) => id > 100 && id <= 140);

    this.sessions = talks.map((talk, i) => {
      const id = i + 1;
      const start = now + talk.hour * HOUR_MS;
      const seats = talk.seats ?? 80;
      const first = talk.seats === 60 ? 0 : number(40);
      const taken = guestIds.slice(first, first + Math.min(seats, talk.seats === 60 ? 44 : 18));
      // In most sessions, a seat is reserved for the demo employee (id 1) and the demo manager (id 2).
      const personIds = talk.isForum || number(4) === 0 ? taken : [...new Set([1, 2, ...taken])];
      return {
        id,
        meetingId: talk.isForum ? 2 : 1,
        talk,
        start,
        end: start + (talk.hours ?? 1) * HOUR_MS,
        seats,
        speakerIds: [pick(guestIds), pick(guestIds)].filter((id, place, all) => all.indexOf(id) === place),
        appointments: personIds.slice(0, seats).map((personId, place) => ({
          id: id * 100 + place,
          personId,
          // Nobody is present yet at the current session on the stage, so that users of the sandbox can check guests
          // in.
          isPresent: start < now && talk.seats !== 60 && (personId === 1 || number(5) > 0),
        })),
        extras: new Set(start < now - HOUR_MS ? this.freePersonIds.slice(0, number(4)) : []),
        ratings: new Map<number, { stars: number; note: string }>(),
      };
    });
    this.sessions[0].ratings.set(1, { stars: 5, note: 'A história das duas irmãs me pegou.' });

    let lastId = 0;
    const answer = (title: string): AnswerAvaliationTO => ({ id: ++lastId, title });
    this.answers = evaluationAnswers.map(([title, closer]) => ({
      ...answer(title),
      answers: closer.map(answer),
    }));

    this.sponsors = sponsors.map((seed, i) => {
      const id = 20 + i;
      // The last sponsor has no hours for meetings, only visits without an appointment.
      const slots = (i === sponsors.length - 1 ? [] : [0, 1, 2, 3]).map((place) => {
        const start = now + (place * HOUR_MS) / 2;
        return { id: id * 10 + place, labelDateFull: formatStartAndEnd(start, start + HOUR_MS / 2) };
      });
      return { id, ...seed, slots, visits: new Map<number, number>() };
    });
    for (const [i, { id: sponsorId, slots }] of this.sponsors.entries()) {
      // Each person meets each sponsor at most once.
      const guestOrder = guestIds.filter((id) => id !== 2).slice(i * 7);
      for (const [place, { id: slotId }] of slots.entries())
        for (const personId of guestOrder.slice(place * 8, place * 8 + 8))
          this.addSponsorMeeting(personId, sponsorId, slotId);
    }
    // The demo employee has already met some sponsors. The demo manager has met guests as a sponsor.
    const [excellent, good] = this.answers;
    const toGivenAnswer = (answer: AnswerAvaliationTO): GivenAnswer => ({
      answer,
      detailedAnswer: answer.answers?.[0],
    });
    const pastMeetings: [
      personId: number,
      sponsorId: number,
      givenAnswers: Pick<SponsorMeeting, 'guestAnswer' | 'sponsorAnswer'>,
    ][] = [
      [1, 22, { guestAnswer: toGivenAnswer(excellent), sponsorAnswer: toGivenAnswer(excellent) }],
      [1, 23, { guestAnswer: toGivenAnswer(good) }],
      [1, 24, { sponsorAnswer: toGivenAnswer(good) }],
      [1, 25, {}],
      [4, 21, { guestAnswer: toGivenAnswer(excellent) }],
      [5, 21, { guestAnswer: toGivenAnswer(good), sponsorAnswer: toGivenAnswer(excellent) }],
    ];
    for (const [personId, sponsorId, givenAnswers] of pastMeetings)
      Object.assign(
        this.sponsorMeetings.find((one) => one.personId === personId && one.sponsorId === sponsorId) ??
          this.addSponsorMeeting(personId, sponsorId, 0),
        { isPresent: true, leftOn: now, ...givenAnswers },
      );
  }

  private addSponsorMeeting(personId: number, sponsorId: number, slotId: number): SponsorMeeting {
    const id = 50_000 + this.sponsorMeetings.length;
    const meeting = { id, personId, sponsorId, slotId, isPresent: false };
    this.sponsorMeetings.push(meeting);
    return meeting;
  }

  getSession(id: number): Session {
    const session = this.sessions.find((session) => session.id === id);
    if (!session) throw new HttpError(404, 'Este conteúdo não existe mais');
    return session;
  }

  getSponsor(id: number): Sponsor {
    const sponsor = this.sponsors.find((sponsor) => sponsor.id === id);
    if (!sponsor) throw new HttpError(404, 'Patrocinador não encontrado');
    return sponsor;
  }

  getPersonIdOfWalkInGuest(guestId: number): number {
    const personId = this.freePersonIds.find((personId) => toWalkInGuestId(personId) === guestId);
    if (!personId) throw new HttpError(404, 'Participante não encontrado');
    return personId;
  }

  /** The hours at which sessions take place: current and future ones first, then past ones. */
  listSessionTimeSlots(): (MeetingSlotTO & { start: number })[] {
    const starts = [...new Map(this.sessions.map(({ start, end }) => [start, end]))];
    return starts
      .map(([start, end], i) => ({
        id: i + 1,
        hourGroup: 300 + i,
        labelDateFull: formatStartAndEnd(start, end),
        start,
        isOver: end <= Date.now(),
      }))
      .sort((one, other) => Number(one.isOver) - Number(other.isOver) || one.start - other.start)
      .map(({ isOver: _isOver, ...hour }) => hour);
  }

  /** The sessions that are taking place now, of one meeting or of all. */
  listRunningSessions(meetingId?: number): Session[] {
    const now = Date.now();
    return this.sessions.filter(
      (session) =>
        session.start <= now && session.end > now && (!meetingId || session.meetingId === meetingId),
    );
  }

  listSessionDays(meetingId: number): number[] {
    const starts = this.sessions
      .filter((session) => session.meetingId === meetingId)
      .map(({ start }) => start);
    return [...new Set(starts.map((start) => getDayStart(0, start)))].sort((one, other) => one - other);
  }

  toUserTO(personId: number): UserTO | undefined {
    return this.company.toUserTOs([personId])[0];
  }

  /** The app displays the name and logo of the sponsoring company, not those of the person who represents it. */
  toSponsorTO(id: number): MeetingSponsorTO {
    const { companyId, personId, category } = this.getSponsor(id);
    const employer = this.company.toCompanyTOs().find(({ id }) => id === companyId);
    return {
      id,
      user: { id: personId, name: employer?.name, photoS3: employer?.logo, company: category },
      sponsorCategory: { title: category },
    };
  }

  /** The person's evaluations: one for each attended session, and one for each meeting with a sponsor. */
  listEvaluationsBy(person: Person, meetingId: number): MeetingAvaliationTO[] {
    const attendedSessions = this.sessions.filter(
      (session) =>
        session.meetingId === meetingId &&
        (session.extras.has(person.id) ||
          session.appointments.some(({ personId, isPresent }) => isPresent && personId === person.id)),
    );
    const sessionEvaluations = attendedSessions
      .map((session): MeetingAvaliationTO => {
        const rating = session.ratings.get(person.id);
        return {
          id: session.id * RESERVED_EVALUATION_IDS_PER_SESSION + person.id,
          type: 'CONTENT',
          status: rating ? 'ALL_RESPONDED' : 'PENDING_ALL',
          title: session.talk.title,
          note: rating?.note ?? null,
          userAnswerAvaliationTO: rating ? { id: rating.stars, title: String(rating.stars) } : null,
        };
      })
      .reverse();
    return meetingId === 1
      ? [
          ...sessionEvaluations,
          ...this.listPastSponsorMeetings(person).map((meeting) =>
            this.toSponsorMeetingEvaluationTO(meeting, person),
          ),
        ]
      : sessionEvaluations;
  }

  /** The meetings that the person has had, as a guest or as a sponsor. */
  listPastSponsorMeetings({ id }: Person): SponsorMeeting[] {
    const ownDesks = this.sponsors.filter(({ personId }) => personId === id).map(({ id }) => id);
    return this.sponsorMeetings.filter(
      ({ isPresent, personId, sponsorId }) => isPresent && (personId === id || ownDesks.includes(sponsorId)),
    );
  }

  private toSponsorMeetingEvaluationTO(meeting: SponsorMeeting, person: Person): MeetingAvaliationTO {
    const { id, personId, sponsorId, guestAnswer, sponsorAnswer } = meeting;
    const sponsor = personId !== person.id;
    const sponsorTO = this.toSponsorTO(sponsorId);
    const guest = this.toUserTO(personId);
    const status = guestAnswer
      ? sponsorAnswer
        ? 'ALL_RESPONDED'
        : 'PENDING_SPONSOR'
      : sponsorAnswer
        ? 'PENDING_INVITEE'
        : 'PENDING_ALL';
    // The guest and the sponsor can see each other's answer only after they have answered themselves.
    const hasAnswered = sponsor ? sponsorAnswer : guestAnswer;
    const getIfVisible = (said?: GivenAnswer) => (hasAnswered ? said : undefined);
    return {
      id,
      type: 'ONE_TO_ONE',
      status,
      title: sponsor ? guest?.name : sponsorTO.user?.name,
      sponsor,
      userAnswerAvaliationTO: getIfVisible(guestAnswer)?.answer ?? null,
      userAnswerAvaliationChildrenTO: getIfVisible(guestAnswer)?.detailedAnswer ?? null,
      sponsorAnswerAvaliationTO: getIfVisible(sponsorAnswer)?.answer ?? null,
      sponsorAnswerAvaliationChildrenTO: getIfVisible(sponsorAnswer)?.detailedAnswer ?? null,
      meetingInviteeTO: { id: toConferenceGuestId(personId), user: guest },
      meetingSponsorTO: sponsorTO,
    };
  }

  rateSession(person: Person, evaluationId: number, stars: number, note: string): void {
    if (evaluationId % RESERVED_EVALUATION_IDS_PER_SESSION !== person.id)
      throw new HttpError(403, 'Sem permissão');
    const { ratings, appointments, extras } = this.getSession(
      Math.floor(evaluationId / RESERVED_EVALUATION_IDS_PER_SESSION),
    );
    const wasThere = appointments.some(({ personId, isPresent }) => isPresent && personId === person.id);
    if (!wasThere && !extras.has(person.id)) throw new HttpError(403, 'Você não participou deste conteúdo');
    ratings.set(person.id, { stars, note });
  }

  evaluateSponsorMeeting(
    person: Person,
    meetingId: number,
    answerId: number,
    detailedAnswerId?: number | null,
  ): void {
    const meeting = this.listPastSponsorMeetings(person).find(({ id }) => id === meetingId);
    if (!meeting) throw new HttpError(404, 'Avaliação não encontrada');
    const answer = this.answers.find(({ id }) => id === answerId);
    const closer = answer?.answers?.find(({ id }) => id === detailedAnswerId);
    if (!answer || (answer.answers?.length && !closer)) throw new HttpError(400, 'Escolha uma alternativa');
    meeting[meeting.personId === person.id ? 'guestAnswer' : 'sponsorAnswer'] = {
      answer,
      detailedAnswer: closer,
    };
  }

  /**
   * Returns the answers that the person has given if `areGivenByPerson` is true, otherwise the received ones. `other`
   * is the user on the other side of the meeting.
   */
  listSponsorMeetingAnswers(
    person: Person,
    areGivenByPerson: boolean,
  ): { choice: GivenAnswer; other: UserTO }[] {
    return this.listPastSponsorMeetings(person).flatMap((meeting) => {
      const isGuest = meeting.personId === person.id;
      const choice = isGuest === areGivenByPerson ? meeting.guestAnswer : meeting.sponsorAnswer;
      const other = isGuest ? this.toSponsorTO(meeting.sponsorId).user : this.toUserTO(meeting.personId);
      return choice && other ? [{ choice, other }] : [];
    });
  }
}
