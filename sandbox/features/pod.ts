/*
 * Serves the list of favorite menu entries, collected from all features and completed with the
 * user's unread counts, and adds a menu entry that links to an external page.
 */
import type { Feature } from '../feature.ts';
import { listFavoriteMenuEntries } from '../pods.ts';

export const feature: Feature = {
  calls: (api, { features, notices }) => {
    api.get('/pod/list/favorite', ({ user }) =>
      notices.addUnreadCountsToMenu(user, listFavoriteMenuEntries(features)),
    );
  },

  pods: [
    {
      group: 'Empresa',
      position: 9,
      podType: 'customLink',
      podTypeForMobile: 'CustomLink',
      title: 'Portal de Benefícios',
      icon: 'fa-heart',
      about: 'https://beneficios.example.com',
    },
  ],
};
