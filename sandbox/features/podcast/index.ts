/*
 * Offers the podcasts as a paged list and one by one, and adds their menu entry. All data comes
 * from PodcastStore, which also converts it for the app.
 */
import Type from 'typebox';
import { type Feature, HttpError } from '../../feature.ts';
import { getPage, IdParams, PageQuery } from '../../schemas.ts';
import { PodcastStore } from './podcasts.ts';

export const feature: Feature = {
  calls: (api, world) => {
    const podcasts = world.get(PodcastStore);

    api.get(
      '/podcast/list',
      { schema: { querystring: Type.Object(PageQuery('pageNumber', 'pageSize')) } },
      ({ query }) => getPage(podcasts.all, query).map((podcast) => podcasts.toPodcastTO(podcast)),
    );

    api.get('/podcast/:id', { schema: { params: IdParams } }, ({ params }) => {
      const podcast = podcasts.all.find(({ id }) => id === params.id);
      if (!podcast) throw new HttpError(404, 'O podcast não existe mais');
      return podcasts.toPodcastTO(podcast);
    });
  },

  pods: [
    {
      group: 'Comunicação',
      position: 5,
      podType: 'podcast',
      podTypeForMobile: 'Podcast',
      title: 'Podcast',
      icon: 'fa-headphones',
    },
  ],
};
