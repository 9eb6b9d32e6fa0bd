import Type from 'typebox';
import { type Feature, HttpError } from '../../feature.ts';
import { ById, page, Part } from '../../schemas.ts';
import { Podcasts } from './podcasts.ts';

export const feature: Feature = {
  calls: (api, world) => {
    const podcasts = world.get(Podcasts);

    api.get(
      '/podcast/list',
      { schema: { querystring: Type.Object(Part('pageNumber', 'pageSize')) } },
      ({ query }) => page(podcasts.all, query).map((podcast) => podcasts.podcastTO(podcast)),
    );

    api.get('/podcast/:id', { schema: { params: ById } }, ({ params }) => {
      const podcast = podcasts.all.find(({ id }) => id === params.id);
      if (!podcast) throw new HttpError(404, 'O podcast não existe mais');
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
