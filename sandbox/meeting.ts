import { type Family, Refusal } from './family.ts';

export const meeting: Family = (api) => {
  /** What staff did at the check-in; the answers are for nobody. */
  for (const record of [
    'conference/:appointmentId',
    'freeConference/:conferenceId/:userId',
    'sponsor/:sponsorId/:inviteeId',
    'freeSponsor/:appointmentId/:userId',
  ]) {
    api.put<{ Params: { action: string } }>(`/meeting/audit/${record}/:action`, ({ params }, reply) => {
      const actions = record.startsWith('free') ? ['ADICIONAR'] : ['ADICIONAR', 'REMOVER'];
      if (!actions.includes(params.action)) throw new Refusal(400, 'Ação desconhecida');
      return reply.type('text/plain').send('OK');
    });
  }
};
