import Type from 'typebox';
import type { Family } from '../family.ts';
import { page, Part } from '../schemas.ts';
import { plain } from '../seed/people.ts';

const SearchQuery = Type.Object({
  ...Part('first', 'pagesize'),
  text: Type.Optional(Type.String()),
  filterByResourceType: Type.Optional(Type.String()),
});

/** The global search: each family adds what its pods hold. */
export const family: Family = {
  calls: (api, world) => {
    api.get('/search/list', { schema: { querystring: SearchQuery } }, ({ user, query }) => {
      const { text = '', filterByResourceType: podType = 'All' } = query;
      const wanted = plain(text.trim());
      const found = world.families
        .flatMap(({ search = {} }) => Object.entries(search))
        .filter(([type]) => podType === 'All' || podType === type)
        .flatMap(([, find]) => find(user, world))
        .filter(({ preTitle, title }) =>
          plain(`${preTitle ?? ''} ${title.replace(/<[^>]*>/g, '')}`).includes(wanted),
        );
      return page(found, query);
    });
  },
};
