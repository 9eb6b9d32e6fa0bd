import type { Feature } from '../feature.ts';
import { favoritePods } from '../pods.ts';

export const feature: Feature = {
  calls: (api, { features, notices }) => {
    api.get('/pod/list/favorite', ({ user }) => notices.count(user, favoritePods(features)));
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
