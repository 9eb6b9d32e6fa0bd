import Type from 'typebox';
import type { TrainingGroupTO } from '../../../src/pages/people/records.ts';
import type { Feature } from '../../feature.ts';
import { ById } from '../../schemas.ts';
import { createRandom } from '../../seed/random.ts';
import { Conference } from './conference.ts';
import { staffCalls } from './staff.ts';
import { programme } from './trainings.ts';
import { visitorCalls } from './visitors.ts';

const group = 'Convenção';

export const feature: Feature = {
  calls: (api, world) => {
    visitorCalls(api, world);
    staffCalls(api, world);

    api.post(
      '/meeting/userDetails/allCompletedAppointments/:id',
      { schema: { params: ById } },
      ({ params }): TrainingGroupTO[] => {
        const { number } = createRandom(params.id * 13);
        return programme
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
      place: 1,
      podType: 'meetingWhatsOn',
      podTypeForMobile: 'MeetingWhatsOn',
      title: 'Acontecendo Agora',
      icon: 'fa-clock-o',
    },
    {
      group,
      place: 2,
      podType: 'meetingConference',
      podTypeForMobile: 'MeetingConferenceCatalog',
      title: 'Programação',
      icon: 'fa-list-alt',
    },
    {
      group,
      place: 3,
      podType: 'meetingSponsors',
      podTypeForMobile: 'MeetingSponsorsMaster',
      title: 'Patrocinadores',
      icon: 'fa-handshake-o',
    },
    {
      group,
      place: 4,
      podType: 'meetingAvaliation',
      podTypeForMobile: 'MeetingAvaliation',
      title: 'Avaliações',
      icon: 'fa-star-half-o',
      unread: (person, world) =>
        world
          .get(Conference)
          .evaluations(person, 1)
          .filter(({ status, sponsor }) =>
            ['PENDING_ALL', sponsor ? 'PENDING_SPONSOR' : 'PENDING_INVITEE'].includes(status),
          ).length,
    },
    {
      group,
      place: 5,
      podType: 'meetingHostConference',
      podTypeForMobile: 'MeetingHostConference',
      title: 'Presença Conteúdos',
      icon: 'fa-qrcode',
      right: 'MANAGER_EVENTS',
    },
    {
      group,
      place: 6,
      podType: 'meetingHostAppointment',
      podTypeForMobile: 'MeetingHostAppointment',
      title: 'Presença Reuniões',
      icon: 'fa-briefcase',
      right: 'MANAGER_EVENTS',
    },
    {
      group,
      place: 7,
      podType: 'meetingHostFreeBusiness',
      podTypeForMobile: 'MeetingHostFreeBusiness',
      title: 'Visitas de negócios',
      icon: 'fa-users',
      right: 'MANAGER_EVENTS',
    },
  ],

  tools: (server, world) => {
    // Sets whether sponsors take visits without an appointment.
    server.post(
      '/sandbox/conference',
      { schema: { body: Type.Object({ takesVisits: Type.Boolean() }) } },
      ({ body }) => {
        world.get(Conference).takesVisits = body.takesVisits;
        return body;
      },
    );
  },
};
