import type { Family } from './family.ts';
import { favoritePods } from './seed/pods.ts';

export const pod: Family = (api) => {
  api.get('/pod/list/favorite', () => favoritePods);
};
