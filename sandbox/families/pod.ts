import type { Family } from '../family.ts';
import { favoritePods } from '../pods.ts';

export const family: Family = {
  calls: (api, { families, notices }) => {
    api.get('/pod/list/favorite', ({ user }) => notices.count(user, favoritePods(families)));
  },

  pods: [
    {
      group: 'Empresa',
      place: 9,
      podType: 'customLink',
      podTypeForMobile: 'CustomLink',
      title: 'Portal de Benefícios',
      icon: 'fa-heart',
      about: 'https://beneficios.example.com',
    },
  ],
};
