import type { Feature } from '../feature.ts';

export const feature: Feature = {
  calls: (api, { files }) => {
    api.post('/storage/uploadFile', (request) => files.receiveUpload(request));
  },
};
