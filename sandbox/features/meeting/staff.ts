/*
 * Lets staff record who attends the conference, in three areas: booked meetings at a sponsor's
 * desk, sessions, and unscheduled visits to sponsors. All handlers work on one `Conference`, and
 * check-ins change its appointments, meetings, `extras` and `visits` directly, which is how the
 * guest calls come to show them. People with an appointment are addressed by a conference guest id
 * and people without one by a walk-in guest id, so the two kinds of id must not be mixed. The app
 * first asks for a list and then sends ids from it back to confirm or cancel.
 */
import Type from 'typebox';
import type {
  MeetingAppointmentTO,
  MeetingConferenceTO,
  MeetingFreeInviteeTO,
  MeetingSlotTO,
} from '../../../src/pages/conference/records.ts';
import { type Api, HttpError } from '../../feature.ts';
import { Id, IdParams } from '../../schemas.ts';
import { registerStaffOnlyEndpoints } from '../../staff-only.ts';
import type { World } from '../../world.ts';
import { Conference, type SponsorMeeting, toConferenceGuestId, toWalkInGuestId } from './conference.ts';

/**
 * Shared by the check before a visit and the call that records it, so that both refuse with the
 * same text.
 */
const OUTSIDE_VISITING_HOURS_ERROR = 'Você está fora da faixa de horário permitida';

/**
 * `confirm` sets a state and `cancel` takes it back. Other words in the address fail validation
 * before the handler runs.
 */
const PresenceChange = Type.Enum(['confirm', 'cancel']);
/**
 * The names must match the placeholders in the addresses that use this schema.
 */
const SponsorSlotParams = Type.Object({ sponsorId: Id, slotId: Id });

/** Registers the server calls with which staff check guests in and out. */
export function registerConferenceStaffEndpoints(api: Api, world: World): void {
  // Fetched once. The handlers keep this reference and read its current state at each request.
  const conference = world.get(Conference);

  /** Guests can make this call, too. It lists the people who are expected at a current session. */
  api.get('/meeting/host/conference/:id', { schema: { params: IdParams } }, ({ params }) =>
    conference
      .getSession(params.id)
      .appointments.map(({ id, personId, isPresent }): MeetingAppointmentTO => ({
        id,
        status: isPresent ? 'COMPLETED' : 'PENDING',
        meetingInvitee: { id: toConferenceGuestId(personId), user: conference.toUserTO(personId) },
      })),
  );
  api.get(
    '/meeting/sponsor/listSlots/:id',
    { schema: { params: IdParams } },
    ({ params }) => conference.getSponsor(params.id).slots,
  );

  // Calls that are only for staff have to be registered on `desk`. The two calls above use `api`
  // because guests make them as well.
  registerStaffOnlyEndpoints(api, world, (desk) => {
    registerSponsorDeskEndpoints(desk, conference);
    registerSessionCheckInEndpoints(desk, conference);
    registerSponsorVisitEndpoints(desk, conference);

    // When staff check a guest in or cancel a check-in, the app adds this to the audit log with one of these calls.
    for (const record of [
      'conference/:appointmentId',
      'freeConference/:conferenceId/:freeInviteeId',
      'sponsor/:sponsorId/:inviteeId',
      'freeSponsor/:sponsorId/:freeInviteeId',
    ]) {
      // A check-in without an appointment can only be added, so the two records that begin with
      // "free" accept no removal.
      const actions = record.startsWith('free') ? ['ADICIONAR'] : ['ADICIONAR', 'REMOVER'];
      desk.put(
        `/meeting/audit/${record}/:action`,
        { schema: { params: Type.Object({ action: Type.Enum(actions) }) } },
        ({ url }) => {
          // Keeps only what follows "/audit/". The address
          // "/meeting/audit/conference/12/ADICIONAR" is logged as "conference/12/ADICIONAR", which
          // holds the kind of record, the ids and the action.
          conference.auditLog.push(url.replace(/^.*\/audit\//, ''));
          return 'OK';
        },
      );
    }
  });
}

function registerSponsorDeskEndpoints(desk: Api, conference: Conference): void {
  // The status stays `COMPLETED` after the guest has left. Only `checkoutOn` tells the two apart:
  // it is null until the check-out and then holds its time.
  const appointmentTO = (meeting: SponsorMeeting): MeetingAppointmentTO => ({
    id: meeting.id,
    status: meeting.isPresent ? 'COMPLETED' : 'PENDING',
    checkoutOn: meeting.leftOn ?? null,
    meetingInvitee: {
      id: toConferenceGuestId(meeting.personId),
      user: conference.toUserTO(meeting.personId),
    },
    meetingSponsor: { id: meeting.sponsorId },
  });
  // Both ids must match, because the same slot can be booked with several sponsors. A slot without
  // meetings gives an empty list, not an error.
  const meetings = ({ sponsorId, slotId }: { sponsorId: number; slotId: number }) =>
    conference.sponsorMeetings.filter(
      (meeting) => meeting.sponsorId === sponsorId && meeting.slotId === slotId,
    );

  const hour = '/meeting/host/appointment/sponsor/:sponsorId/slot/:slotId';
  desk.get('/meeting/host/appointment/sponsor/list', () =>
    conference.sponsors.map(({ id }) => conference.toSponsorTO(id)),
  );
  desk.get(hour, { schema: { params: SponsorSlotParams } }, ({ params }) =>
    meetings(params).map(appointmentTO),
  );
  // Only guests who have checked in can check out. Those who have already left remain in the list,
  // so that staff can still cancel their check-out.
  desk.get(`${hour}/checkout`, { schema: { params: SponsorSlotParams } }, ({ params }) =>
    meetings(params)
      .filter(({ isPresent }) => isPresent)
      .map(appointmentTO),
  );
  desk.put(
    '/meeting/host/appointment/:step/:change/invitee/:inviteeId/sponsor/:sponsorId',
    {
      schema: {
        params: Type.Object({
          step: Type.Enum(['presence', 'checkout']),
          change: PresenceChange,
          inviteeId: Id,
          sponsorId: Id,
        }),
      },
    },
    ({ params }) => {
      // The address carries a guest id, while meetings store a person id. Each person id is
      // converted for the comparison, since the raw numbers are not the same kind of id.
      const meeting = conference.sponsorMeetings.find(
        ({ personId, sponsorId }) =>
          toConferenceGuestId(personId) === params.inviteeId && sponsorId === params.sponsorId,
      );
      if (!meeting) throw new HttpError(404, 'Participante não encontrado');
      const isDone = params.change === 'confirm';
      // The steps build on each other. Confirming the presence sets `isPresent`, and confirming
      // the check-out then stores the current time in `leftOn`. Cancelling the check-out clears
      // `leftOn` but leaves the guest checked in. Without a check-in, both changes of the
      // check-out fail with status 400.
      if (params.step === 'presence') {
        meeting.isPresent = isDone;
        // Cancelling a guest's check-in also cancels the check-out.
        if (!isDone) meeting.leftOn = undefined;
      } else if (meeting.isPresent) meeting.leftOn = isDone ? Date.now() : undefined;
      else throw new HttpError(400, 'O participante não fez check-in');
      return {};
    },
  );
}

function registerSessionCheckInEndpoints(desk: Api, conference: Conference): void {
  desk.get('/meeting/host/conference/slot/list', (): MeetingSlotTO[] => conference.listSessionTimeSlots());
  desk.get(
    '/meeting/host/conference/hourGroup/:hourGroup/list',
    { schema: { params: Type.Object({ hourGroup: Id }) } },
    ({ params }): MeetingConferenceTO[] => {
      // An unknown `hourGroup` leaves `hour` undefined. No session has an undefined start, so the
      // result is an empty list.
      const hour = conference.listSessionTimeSlots().find(({ hourGroup }) => hourGroup === params.hourGroup);
      return conference.sessions
        .filter(({ start }) => start === hour?.start)
        .map(({ id, talk }) => ({ id, meetingConferenceType: { title: talk.title } }));
    },
  );
  desk.put(
    '/meeting/host/conference/presence/:change/:id',
    { schema: { params: Type.Object({ change: PresenceChange, id: Id }) } },
    ({ params }) => {
      // The address does not name the session, so the search covers the appointments of all
      // sessions. This needs appointment ids that are unique across the conference, not just
      // within a session.
      const appointment = conference.sessions
        .flatMap(({ appointments }) => appointments)
        .find(({ id }) => id === params.id);
      if (!appointment) throw new HttpError(404, 'Participante não encontrado');
      appointment.isPresent = params.change === 'confirm';
      return {};
    },
  );
  // The status is a constant here. It does not change when the person is checked in to a session
  // or visits a sponsor.
  desk.get('/meeting/host/invitee/list', (): MeetingFreeInviteeTO[] =>
    conference.freePersonIds.map((id) => ({
      id: toWalkInGuestId(id),
      status: 'PENDING',
      user: conference.toUserTO(id),
    })),
  );
  desk.put(
    '/meeting/host/conference/:id/presence/slot/:slotId/free/:freeInviteeId',
    { schema: { params: Type.Object({ id: Id, slotId: Id, freeInviteeId: Id }) } },
    ({ params }) => {
      const session = conference.getSession(params.id);
      const hour = conference.listSessionTimeSlots().find(({ id }) => id === params.slotId);
      // Also refuses an unknown slot, because its start is undefined and differs from that of the
      // session.
      if (hour?.start !== session.start) throw new HttpError(400, 'O conteúdo é de outro horário');
      // `extras` is a set of person ids, so checking in the same guest twice counts once.
      session.extras.add(conference.getPersonIdOfWalkInGuest(params.freeInviteeId));
      return {};
    },
  );
}

function registerSponsorVisitEndpoints(desk: Api, conference: Conference): void {
  /** The number of visits that a person has paid to all sponsors together. */
  const countVisits = (personId: number) =>
    conference.sponsors.reduce((sum, { visits }) => sum + (visits.get(personId) ?? 0), 0);

  // The answer is inverted: true means that unscheduled visits are not allowed at the moment.
  desk.get('/meeting/admin/free/appointment/check/list', () => !conference.areUnscheduledVisitsAllowed);
  desk.get(
    '/meeting/admin/free/appointment/check/three/:id',
    { schema: { params: IdParams } },
    ({ params }) => {
      const personId = conference.getPersonIdOfWalkInGuest(params.id);
      if (!conference.areUnscheduledVisitsAllowed) throw new HttpError(400, OUTSIDE_VISITING_HOURS_ERROR);
      // Visits to all sponsors count together. Two visits to one sponsor and one to another make
      // three, and the next check is refused. This call only checks and records nothing.
      if (countVisits(personId) >= 3)
        throw new HttpError(400, 'O participante já fez três visitas de negócios');
      return {};
    },
  );
  desk.put(
    '/meeting/host/appointment/:sponsorId/presence/slot/0/free/:freeInviteeId',
    { schema: { params: Type.Object({ sponsorId: Id, freeInviteeId: Id }) } },
    ({ params }) => {
      if (!conference.areUnscheduledVisitsAllowed) throw new HttpError(400, OUTSIDE_VISITING_HOURS_ERROR);
      const personId = conference.getPersonIdOfWalkInGuest(params.freeInviteeId);
      const { visits } = conference.getSponsor(params.sponsorId);
      // The first visit has no entry and is stored as 1. Unlike a session check-in, repeating the
      // call adds another visit, even to the same sponsor.
      visits.set(personId, (visits.get(personId) ?? 0) + 1);
      return {};
    },
  );
}
