import type { Family } from './family.ts';
import { favoritePods } from './seed/pods.ts';

export const pod: Family = (api, { notices }) => {
  api.get('/pod/list/favorite', ({ user }) => notices.count(user, favoritePods));
};
