/*
 * Serves the conference to guests: the programme, the sponsors, the sessions that are running now,
 * favourites and evaluations. Sessions come from the shared `Conference`, and `conferenceTO` turns
 * them into the records that the app displays, so check-ins by staff appear in the next response.
 * Favourites are not stored with the conference but as items in the person's agenda. The
 * evaluation calls save ratings and answers through `Conference`, and the charts count those
 * answers again at each request.
 */
import Type from 'typebox';
import type {
  AvaliationChartPointTO,
  MeetingConferenceTO,
  MeetingSlotDateTO,
  MeetingSponsorCategoryTO,
} from '../../../src/pages/conference/records.ts';
import type { UserTO } from '../../../src/records/records.ts';
import { getDayStart } from '../../clock.ts';
import type { Api } from '../../feature.ts';
import { Id, IdParams, Nullable } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { AgendaStore } from '../events/agenda.ts';
import {
  Conference,
  formatShortDate,
  formatTimeOfDay,
  type Session,
  toConferenceGuestId,
} from './conference.ts';

/** The app sends the device's time. The server ignores it and uses its own clock to find the current sessions. */
const CurrentTimeQuery = Type.Object({
  date: Type.String({ pattern: /^\d\d\/\d\d\/\d{4} \d\d:\d\d:\d\d$/ }),
});

/**
 * Registers the server calls with which guests see the programme and the sponsors, and evaluate sessions and meetings.
 */
export function registerConferenceGuestEndpoints(api: Api, world: World): void {
  const { company } = world;
  const conference = world.get(Conference);
  const agenda = world.get(AgendaStore);

  // The destructuring leaves `appointments` and `extras` in `session`, from which the totals are
  // computed. With three appointments, two of them checked in, and one walk-in guest,
  // `totalInvitees` is 3 and the number of people at the session is 2 + 1 = 3. Walk-in guests
  // raise only the second number.
  const conferenceTO = ({
    id,
    talk,
    start,
    end,
    seats,
    speakerIds,
    ...session
  }: Session): MeetingConferenceTO => ({
    id,
    meetingConferenceType: {
      title: talk.title,
      description: `<p>${talk.about}</p>`,
      category: talk.category,
      location: talk.room,
    },
    conferenceDate: getDayStart(0, start),
    labelDate: formatShortDate(start),
    start: formatTimeOfDay(start),
    end: formatTimeOfDay(end),
    location: `${talk.room}, Centro de Eventos`,
    maxInvitees: seats,
    totalInvitees: session.appointments.length,
    totalIniviteesAtConference:
      session.appointments.filter(({ isPresent }) => isPresent).length + session.extras.size,
    speakers: company.toUserTOs(speakerIds),
  });

  api.get('/meeting/master/list', () => [{ id: 1 }]);
  // The id here is that of the list entry above, which is always 1. In the calls for days and
  // sessions below, the id selects one of the meetings inside it.
  api.get('/meeting/:id/list', { schema: { params: IdParams } }, ({ params }) =>
    params.id === 1 ? conference.meetings : [],
  );
  api.get('/meeting/user/list', () => conference.meetings);
  api.get(
    '/meeting/:id/slot/date/list',
    { schema: { params: IdParams } },
    ({ params }): MeetingSlotDateTO[] =>
      conference.listSessionDays(params.id).map((milliseconds) => {
        // Relies on a short date that begins with day and month, separated by "/". "14/09" becomes
        // 14 and 9, as `Number` drops the leading zero.
        const [day, month] = formatShortDate(milliseconds).split('/').map(Number);
        return { day, month, milliseconds };
      }),
  );
  // `date` must be exactly the start of the day in milliseconds. A time later on the same day
  // matches no session.
  api.get(
    '/meeting/:id/conference/list',
    { schema: { params: IdParams, querystring: Type.Object({ date: Type.Integer() }) } },
    ({ params, query }) =>
      conference.sessions
        .filter(({ meetingId, start }) => meetingId === params.id && getDayStart(0, start) === query.date)
        // Only the call for a single session returns its speakers.
        .map((session) => ({ ...conferenceTO(session), speakers: undefined })),
  );
  api.get(
    '/meeting/:meetingId/conference/:id',
    { schema: { params: Type.Object({ meetingId: Id, id: Id }) } },
    ({ user, params }): MeetingConferenceTO => {
      const session = conference.getSession(params.id);
      const guest = (personId: number) => ({
        id: toConferenceGuestId(personId),
        user: conference.toUserTO(personId),
      });
      // The fields of `conferenceTO` come first and the details of the single session are added to
      // them. `favorite` depends on who asks. Walk-in guests have no appointment and so no
      // appointment id, and they are always `COMPLETED` because they enter `extras` only when
      // staff check them in.
      return {
        ...conferenceTO(session),
        favorite: !!agenda.findSessionItem(user, session.id),
        listMeetingAppointments: session.appointments.map(({ id, personId, isPresent }) => ({
          id,
          status: isPresent ? 'COMPLETED' : 'PENDING',
          meetingInvitee: guest(personId),
        })),
        listMeetingFreeAppointments: [...session.extras].map((personId) => ({
          status: 'COMPLETED',
          meetingInvitee: guest(personId),
        })),
      };
    },
  );
  api.put('/meeting/conference/:id/favorite', { schema: { params: IdParams } }, ({ user, params }) => {
    const { id: sessionId, talk, start, end } = conference.getSession(params.id);
    // The agenda item is itself the mark for a favourite, so there is no second flag that could
    // disagree with it.
    const kept = agenda.findSessionItem(user, sessionId);
    if (kept) agenda.removeContent(kept);
    else {
      const description = `<p>${talk.about}</p>`;
      agenda.addSessionItem(user, {
        sessionId,
        title: talk.title,
        description,
        location: talk.room,
        start,
        end,
      });
    }
    // The new state, not the old one. The first call finds no item, adds one and returns true; the
    // second finds it, removes it and returns false.
    return !kept;
  });

  api.get(
    '/meeting/sponsor/category/list/:id',
    { schema: { params: IdParams } },
    ({ params }): MeetingSponsorCategoryTO[] => {
      if (params.id !== 1) return [];
      const { sponsors } = conference;
      // A set keeps the order in which values first appear, so the categories follow the order of
      // the sponsors and are not sorted by name. A category without sponsors can't occur.
      return [...new Set(sponsors.map(({ category }) => category))].map((title) => ({
        title,
        listMeetingSponsor: sponsors
          .filter(({ category }) => category === title)
          .map(({ id }) => conference.toSponsorTO(id)),
      }));
    },
  );

  // Meetings without a running session are left out, so the list is empty between sessions.
  api.get('/meeting/whatson/meeting/list', { schema: { querystring: CurrentTimeQuery } }, () =>
    conference.meetings
      .map((meeting) => ({
        ...meeting,
        listMeetingConference: conference.listRunningSessions(meeting.id).map(conferenceTO),
      }))
      .filter(({ listMeetingConference }) => listMeetingConference.length > 0),
  );
  api.get(
    '/meeting/whatson/:id/conference/list',
    { schema: { params: IdParams, querystring: CurrentTimeQuery } },
    ({ params }) => conference.listRunningSessions(params.id).map(conferenceTO),
  );
  api.get('/meeting/whatson/conference/list', { schema: { querystring: CurrentTimeQuery } }, () =>
    conference.listRunningSessions().map(conferenceTO),
  );

  registerConferenceEvaluationEndpoints(api, conference);
}

function registerConferenceEvaluationEndpoints(api: Api, conference: Conference): void {
  const ok = 'OK';
  api.get('/meeting/listMeetingAvaliation/:id/all', { schema: { params: IdParams } }, ({ user, params }) =>
    conference.listEvaluationsBy(user, params.id),
  );
  api.get('/meeting/listAnswerAvaliation/ONE_TO_ONE', () => conference.answers);

  // `note` is required but may be an empty text. A rating outside 1 to 5 is refused before
  // anything is saved.
  const Rating = Type.Object({
    id: Id,
    userAnswerAvaliation: Type.Integer({ minimum: 1, maximum: 5 }),
    note: Type.String({ maxLength: 4_000 }),
  });
  api.put('/meeting/conference/avaliation/', { schema: { body: Rating } }, ({ user, body }) => {
    conference.rateSession(user, body.id, body.userAnswerAvaliation, body.note);
    return ok;
  });
  // The detailed answer can be null, since an answer such as "Não aconteceu" offers none.
  const Said = Type.Object({
    id: Id,
    userMeetingAnswerAvaliation: Id,
    userMeetingAnswerChildrenAvaliation: Nullable(Id),
  });
  api.put('/meeting/appointment/avaliation/answer/', { schema: { body: Said } }, ({ user, body }) => {
    conference.evaluateSponsorMeeting(
      user,
      body.id,
      body.userMeetingAnswerAvaliation,
      body.userMeetingAnswerChildrenAvaliation,
    );
    return ok;
  });

  // Titles appear in the order of their first use. "Boa", "Regular", "Boa" gives 2 for "Boa" and 1
  // for "Regular". Titles that nobody chose are missing instead of having the count 0.
  const countByTitle = (titles: readonly string[]): AvaliationChartPointTO[] =>
    [...new Set(titles)].map((title) => ({
      title,
      count: titles.filter((other) => other === title).length,
    }));
  // Used by the chart of detailed answers and by the list of people, so both cover the same
  // answers for a given id.
  const listUsersAnswers = (user: Person, side: 'my' | 'users', answerId: number) =>
    conference
      .listSponsorMeetingAnswers(user, side === 'my')
      .filter(({ choice }) => choice.answer.id === answerId);

  // Registers the same three calls for each side, six in total. `side` becomes part of the address
  // and also selects whose answers are read.
  for (const side of ['my', 'users'] as const) {
    // The text "null" is accepted next to an id and is treated like any id other than 2.
    const Meeting = Type.Object({ meetingId: Type.Union([Id, Type.Literal('null')]) });
    api.get(
      `/meeting/admin/avaliation/chart/${side}`,
      { schema: { querystring: Meeting } },
      ({ user, query }) =>
        // The charts count the answers about meetings with sponsors. The event with id 2 has no sponsors.
        query.meetingId === 2
          ? []
          : countByTitle(
              conference
                .listSponsorMeetingAnswers(user, side === 'my')
                .map(({ choice }) => choice.answer.title),
            ),
    );
    // An answer without a detailed answer adds nothing, so the counts can sum to less than the
    // number of answers. If one of three people gave no detail, they sum to 2.
    api.get(
      `/meeting/avaliation/chart/${side}/children/:id`,
      { schema: { params: IdParams } },
      ({ user, params }) =>
        countByTitle(
          listUsersAnswers(user, side, params.id).flatMap(({ choice }) => choice.detailedAnswer?.title ?? []),
        ),
    );
    // Returns one entry for each matching answer and does not merge repeated people.
    api.get(
      `/meeting/list/${side}/avaliation/answer/:id`,
      { schema: { params: IdParams } },
      ({ user, params }): UserTO[] => listUsersAnswers(user, side, params.id).map(({ other }) => other),
    );
  }
}
