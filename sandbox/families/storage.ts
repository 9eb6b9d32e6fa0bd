import type { Family } from '../family.ts';

export const family: Family = {
  calls: (api, { files }) => {
    api.post('/storage/uploadFile', (request) => files.receive(request));
  },
};
