import Type from 'typebox';
import type {
  MeetingAppointmentTO,
  MeetingConferenceTO,
  MeetingFreeInviteeTO,
  MeetingSlotTO,
} from '../../../src/pages/conference/records.ts';
import { type Api, HttpError } from '../../feature.ts';
import { ById, Id } from '../../schemas.ts';
import { staffOnly } from '../../staff-only.ts';
import type { World } from '../../world.ts';
import { Conference, freeInviteeId, inviteeId, type SponsorMeeting } from './conference.ts';

const CLOSED = 'Você está fora da faixa de horário permitida';

const Change = Type.Enum(['confirm', 'cancel']);
const Hour = Type.Object({ sponsorId: Id, slotId: Id });

/** The calls with which staff check guests in and out. */
export function staffCalls(api: Api, world: World): void {
  const conference = world.get(Conference);

  /** Not only for staff: guests, too, see who is expected at a current session. */
  api.get('/meeting/host/conference/:id', { schema: { params: ById } }, ({ params }) =>
    conference.session(params.id).appointments.map(({ id, personId, isPresent }): MeetingAppointmentTO => ({
      id,
      status: isPresent ? 'COMPLETED' : 'PENDING',
      meetingInvitee: { id: inviteeId(personId), user: conference.userTO(personId) },
    })),
  );
  api.get(
    '/meeting/sponsor/listSlots/:id',
    { schema: { params: ById } },
    ({ params }) => conference.sponsor(params.id).slots,
  );

  staffOnly(api, world, (desk) => {
    atSponsors(desk, conference);
    atSessions(desk, conference);
    forVisits(desk, conference);

    /** The audit log of what staff change. */
    for (const record of [
      'conference/:appointmentId',
      'freeConference/:conferenceId/:freeInviteeId',
      'sponsor/:sponsorId/:inviteeId',
      'freeSponsor/:sponsorId/:freeInviteeId',
    ]) {
      const actions = record.startsWith('free') ? ['ADICIONAR'] : ['ADICIONAR', 'REMOVER'];
      desk.put(
        `/meeting/audit/${record}/:action`,
        { schema: { params: Type.Object({ action: Type.Enum(actions) }) } },
        ({ url }) => {
          conference.audits.push(url.replace(/^.*\/audit\//, ''));
          return 'OK';
        },
      );
    }
  });
}

function atSponsors(desk: Api, conference: Conference): void {
  const appointmentTO = (meeting: SponsorMeeting): MeetingAppointmentTO => ({
    id: meeting.id,
    status: meeting.isPresent ? 'COMPLETED' : 'PENDING',
    checkoutOn: meeting.leftOn ?? null,
    meetingInvitee: { id: inviteeId(meeting.personId), user: conference.userTO(meeting.personId) },
    meetingSponsor: { id: meeting.sponsorId },
  });
  const meetings = ({ sponsorId, slotId }: { sponsorId: number; slotId: number }) =>
    conference.sponsorMeetings.filter(
      (meeting) => meeting.sponsorId === sponsorId && meeting.slotId === slotId,
    );

  const hour = '/meeting/host/appointment/sponsor/:sponsorId/slot/:slotId';
  desk.get('/meeting/host/appointment/sponsor/list', () =>
    conference.sponsors.map(({ id }) => conference.sponsorTO(id)),
  );
  desk.get(hour, { schema: { params: Hour } }, ({ params }) => meetings(params).map(appointmentTO));
  desk.get(`${hour}/checkout`, { schema: { params: Hour } }, ({ params }) =>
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
          change: Change,
          inviteeId: Id,
          sponsorId: Id,
        }),
      },
    },
    ({ params }) => {
      const meeting = conference.sponsorMeetings.find(
        ({ personId, sponsorId }) =>
          inviteeId(personId) === params.inviteeId && sponsorId === params.sponsorId,
      );
      if (!meeting) throw new HttpError(404, 'Participante não encontrado');
      const isDone = params.change === 'confirm';
      if (params.step === 'presence') {
        meeting.isPresent = isDone;
        // A guest whose check-in is cancelled can't have left either.
        if (!isDone) meeting.leftOn = undefined;
      } else if (meeting.isPresent) meeting.leftOn = isDone ? Date.now() : undefined;
      else throw new HttpError(400, 'O participante não fez check-in');
      return {};
    },
  );
}

function atSessions(desk: Api, conference: Conference): void {
  desk.get('/meeting/host/conference/slot/list', (): MeetingSlotTO[] => conference.hours());
  desk.get(
    '/meeting/host/conference/hourGroup/:hourGroup/list',
    { schema: { params: Type.Object({ hourGroup: Id }) } },
    ({ params }): MeetingConferenceTO[] => {
      const hour = conference.hours().find(({ hourGroup }) => hourGroup === params.hourGroup);
      return conference.sessions
        .filter(({ start }) => start === hour?.start)
        .map(({ id, talk }) => ({ id, meetingConferenceType: { title: talk.title } }));
    },
  );
  desk.put(
    '/meeting/host/conference/presence/:change/:id',
    { schema: { params: Type.Object({ change: Change, id: Id }) } },
    ({ params }) => {
      const appointment = conference.sessions
        .flatMap(({ appointments }) => appointments)
        .find(({ id }) => id === params.id);
      if (!appointment) throw new HttpError(404, 'Participante não encontrado');
      appointment.isPresent = params.change === 'confirm';
      return {};
    },
  );
  desk.get('/meeting/host/invitee/list', (): MeetingFreeInviteeTO[] =>
    conference.freePersonIds.map((id) => ({
      id: freeInviteeId(id),
      status: 'PENDING',
      user: conference.userTO(id),
    })),
  );
  desk.put(
    '/meeting/host/conference/:id/presence/slot/:slotId/free/:freeInviteeId',
    { schema: { params: Type.Object({ id: Id, slotId: Id, freeInviteeId: Id }) } },
    ({ params }) => {
      const session = conference.session(params.id);
      const hour = conference.hours().find(({ id }) => id === params.slotId);
      if (hour?.start !== session.start) throw new HttpError(400, 'O conteúdo é de outro horário');
      session.extras.add(conference.freePersonId(params.freeInviteeId));
      return {};
    },
  );
}

function forVisits(desk: Api, conference: Conference): void {
  /** The number of visits that a person has paid to all sponsors together. */
  const countVisits = (personId: number) =>
    conference.sponsors.reduce((sum, { visits }) => sum + (visits.get(personId) ?? 0), 0);

  desk.get('/meeting/admin/free/appointment/check/list', () => !conference.takesVisits);
  desk.get('/meeting/admin/free/appointment/check/three/:id', { schema: { params: ById } }, ({ params }) => {
    const personId = conference.freePersonId(params.id);
    if (!conference.takesVisits) throw new HttpError(400, CLOSED);
    if (countVisits(personId) >= 3)
      throw new HttpError(400, 'O participante já fez três visitas de negócios');
    return {};
  });
  desk.put(
    '/meeting/host/appointment/:sponsorId/presence/slot/0/free/:freeInviteeId',
    { schema: { params: Type.Object({ sponsorId: Id, freeInviteeId: Id }) } },
    ({ params }) => {
      if (!conference.takesVisits) throw new HttpError(400, CLOSED);
      const personId = conference.freePersonId(params.freeInviteeId);
      const { visits } = conference.sponsor(params.sponsorId);
      visits.set(personId, (visits.get(personId) ?? 0) + 1);
      return {};
    },
  );
}
