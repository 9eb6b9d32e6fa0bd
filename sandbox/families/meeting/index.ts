import Type from 'typebox';
import type { TrainingGroupTO } from '../../../src/pages/people/records.ts';
import { type Family, Refusal } from '../../family.ts';
import { ById } from '../../schemas.ts';
import { random } from '../../seed/random.ts';
import { sponsorDeskCalls } from './sponsor-desk.ts';
import { programme } from './trainings.ts';

export const family: Family = {
  calls: (api, world) => {
    sponsorDeskCalls(api, world);

    /** What staff did at the check-in; the answers are for nobody. */
    for (const record of [
      'conference/:appointmentId',
      'freeConference/:conferenceId/:userId',
      'sponsor/:sponsorId/:inviteeId',
      'freeSponsor/:appointmentId/:userId',
    ]) {
      api.put(
        `/meeting/audit/${record}/:action`,
        { schema: { params: Type.Object({ action: Type.String() }) } },
        ({ params }) => {
          const actions = record.startsWith('free') ? ['ADICIONAR'] : ['ADICIONAR', 'REMOVER'];
          if (!actions.includes(params.action)) throw new Refusal(400, 'Ação desconhecida');
          return 'OK';
        },
      );
    }

    api.post(
      '/meeting/userDetails/allCompletedAppointments/:id',
      { schema: { params: ById } },
      ({ params }): TrainingGroupTO[] => {
        const { number } = random(params.id * 13);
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
};
