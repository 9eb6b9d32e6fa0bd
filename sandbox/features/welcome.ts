/*
 * Serves the welcome slides to people who haven't seen them yet and remembers in memory who has.
 */
import type { WelcomeScreenTO } from '../../src/records/records.ts';
import type { Feature } from '../feature.ts';

const slides: WelcomeScreenTO[] = [
  {
    title: 'Bem-vindo à Serra Clara!',
    description:
      'Aqui você acompanha o que acontece na empresa e conversa com os colegas de todas as unidades.',
    photo: '/media/nuvra/equipe-720.jpg',
  },
  {
    title: 'Conte o que há de novo',
    description: 'Publique textos, fotos e vídeos na timeline e use @ para mencionar quem fez parte.',
    photo: '/media/nuvra/massa-720.jpg',
  },
  {
    title: 'Tudo em um só lugar',
    description: 'Grupos, equipes, aniversariantes: está tudo no menu, e a busca encontra o resto.',
  },
];

export const feature: Feature = {
  calls: (api, { company }) => {
    // Holds the person objects themselves, so `user` must be the same object as in
    // `company.people`. If the company has no welcome, the set is empty and everybody gets an
    // empty list.
    const unseen = new Set(company.welcome ? company.people : []);

    api.get('/userdata/welcomeScreen/MOBILE/unseen', ({ user }) =>
      unseen.has(user)
        ? slides.map(({ photo, ...slide }) => ({ ...slide, photo: photo && company.origin + photo }))
        : [],
    );
    // Deleting somebody who is no longer in the set does nothing, so repeated calls are harmless.
    api.post('/userdata/welcomeScreen/MOBILE/markAsSeen', ({ user }) => {
      unseen.delete(user);
      return {};
    });
  },
};
