import type { Family } from './family.ts';

export const notification: Family = (api) => {
  api.get('/notification/count', (_request, reply) => reply.type('text/plain').send('0'));
};
