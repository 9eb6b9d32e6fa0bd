/*
 * Answers a search across all features: their finders run for the current user, and the results
 * are filtered by text and cut to the wanted page.
 */
import Type from 'typebox';
import type { Feature } from '../feature.ts';
import { getPage, PageQuery } from '../schemas.ts';
import { toLowerCaseWithoutAccents } from '../seed/people.ts';

const SearchQuery = Type.Object({
  ...PageQuery('first', 'pagesize'),
  text: Type.Optional(Type.String()),
  filterByResourceType: Type.Optional(Type.String()),
});

/** The global search. Each feature adds its own results. */
export const feature: Feature = {
  calls: (api, world) => {
    api.get('/search/list', { schema: { querystring: SearchQuery } }, ({ user, query }) => {
      const { text = '', filterByResourceType: podType = 'All' } = query;
      const wanted = toLowerCaseWithoutAccents(text.trim());
      // Finders of other types are dropped before they run. Tags are cut from titles so that their
      // names don't match, and an empty text matches everything.
      const found = world.features
        .flatMap(({ search = {} }) => Object.entries(search))
        .filter(([type]) => podType === 'All' || podType === type)
        .flatMap(([, find]) => find(user, world))
        .filter(({ preTitle, title }) =>
          toLowerCaseWithoutAccents(`${preTitle ?? ''} ${title.replace(/<[^>]*>/g, '')}`).includes(wanted),
        );
      return getPage(found, query);
    });
  },
};
