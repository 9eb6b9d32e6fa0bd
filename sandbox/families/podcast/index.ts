import Type from 'typebox';
import { type Family, Refusal } from '../../family.ts';
import { ById, page, Part } from '../../schemas.ts';
import { Podcasts } from './podcasts.ts';

export const family: Family = {
  calls: (api, world) => {
    const podcasts = world.of(Podcasts);

    api.get(
      '/podcast/list',
      { schema: { querystring: Type.Object(Part('pageNumber', 'pageSize')) } },
      ({ query }) => page(podcasts.all, query).map((podcast) => podcasts.podcastTO(podcast)),
    );

    api.get('/podcast/:id', { schema: { params: ById } }, ({ params }) => {
      const podcast = podcasts.all.find(({ id }) => id === params.id);
      if (!podcast) throw new Refusal(404, 'O podcast não existe mais');
      return podcasts.podcastTO(podcast);
    });
  },

  pods: [
    {
      group: 'Comunicação',
      place: 5,
      podType: 'podcast',
      podTypeForMobile: 'Podcast',
      title: 'Podcast',
      icon: 'fa-headphones',
    },
  ],
};
