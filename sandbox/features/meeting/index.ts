/*
 * Connects the conference to the sandbox. `calls` registers the guest and staff server calls and
 * one call that invents a person's trainings, while `pods` describes the tiles that lead to the
 * screens. The handlers, the unread count and the sandbox tool take the shared `Conference` from
 * `world`, so a switch set by the tool changes what the staff calls answer next.
 */
import Type from 'typebox';
import type { TrainingGroupTO } from '../../../src/pages/people/records.ts';
import type { Feature } from '../../feature.ts';
import { IdParams } from '../../schemas.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import { Conference } from './conference.ts';
import { registerConferenceStaffEndpoints } from './staff.ts';
import { trainingGroups } from './trainings.ts';
import { registerConferenceGuestEndpoints } from './visitors.ts';

/**
 * All seven pods use this same value as their `group`, and `position` numbers them from 1 to 7
 * within it.
 */
const group = 'Convenção';

export const feature: Feature = {
  calls: (api, world) => {
    registerConferenceGuestEndpoints(api, world);
    registerConferenceStaffEndpoints(api, world);

    api.post(
      '/meeting/userDetails/allCompletedAppointments/:id',
      { schema: { params: IdParams } },
      ({ params }): TrainingGroupTO[] => {
        // Each call starts a new generator whose seed comes from the id alone, for example 52 for
        // id 4. The draws therefore depend on the person and not on earlier calls, and a profile
        // shows the same trainings each time.
        const { number } = createRandomGenerator(params.id * 13);
        // A group is left out if its draw is 0. `filter` finishes before `map` starts, so the
        // draws for the groups come first and those for the statuses follow. Adding a group shifts
        // the later draws and changes the example data of existing people. The appointments are
        // copied because `trainingGroups` is shared by all calls.
        return trainingGroups
          .filter(() => number(3) > 0)
          .map(({ title, listInviteeAppointments }) => ({
            title,
            listInviteeAppointments: listInviteeAppointments.map((appointment) => ({
              ...appointment,
              status: number(4) ? 'COMPLETED' : 'PENDING',
            })),
          }));
      },
    );
  },

  pods: [
    {
      group,
      position: 1,
      podType: 'meetingWhatsOn',
      podTypeForMobile: 'MeetingWhatsOn',
      title: 'Acontecendo Agora',
      icon: 'fa-clock-o',
    },
    {
      group,
      position: 2,
      podType: 'meetingConference',
      podTypeForMobile: 'MeetingConferenceCatalog',
      title: 'Programação',
      icon: 'fa-list-alt',
    },
    {
      group,
      position: 3,
      podType: 'meetingSponsors',
      podTypeForMobile: 'MeetingSponsorsMaster',
      title: 'Patrocinadores',
      icon: 'fa-handshake-o',
    },
    {
      group,
      position: 4,
      podType: 'meetingAvaliation',
      podTypeForMobile: 'MeetingAvaliation',
      title: 'Avaliações',
      icon: 'fa-star-half-o',
      // Counts only evaluations that still wait for this person's side. `PENDING_ALL` counts in
      // either case, `PENDING_SPONSOR` only if `sponsor` is set, and `PENDING_INVITEE` only if it
      // is not. An evaluation without `sponsor` whose status is `PENDING_SPONSOR` adds nothing.
      countUnread: (person, world) =>
        world
          .get(Conference)
          .listEvaluationsBy(person, 1)
          .filter(({ status, sponsor }) =>
            ['PENDING_ALL', sponsor ? 'PENDING_SPONSOR' : 'PENDING_INVITEE'].includes(status),
          ).length,
    },
    {
      group,
      position: 5,
      podType: 'meetingHostConference',
      podTypeForMobile: 'MeetingHostConference',
      title: 'Presença Conteúdos',
      icon: 'fa-qrcode',
      permission: 'MANAGER_EVENTS',
    },
    {
      group,
      position: 6,
      podType: 'meetingHostAppointment',
      podTypeForMobile: 'MeetingHostAppointment',
      title: 'Presença Reuniões',
      icon: 'fa-briefcase',
      permission: 'MANAGER_EVENTS',
    },
    {
      group,
      position: 7,
      podType: 'meetingHostFreeBusiness',
      podTypeForMobile: 'MeetingHostFreeBusiness',
      title: 'Visitas de negócios',
      icon: 'fa-users',
      permission: 'MANAGER_EVENTS',
    },
  ],

  tools: (server, world) => {
    // Sets whether sponsors take visits without an appointment.
    server.post(
      '/sandbox/conference',
      { schema: { body: Type.Object({ takesVisits: Type.Boolean() }) } },
      ({ body }) => {
        // The staff calls read this property at each request, so the change applies from the next
        // call without registering anything again.
        world.get(Conference).areUnscheduledVisitsAllowed = body.takesVisits;
        return body;
      },
    );
  },
};
