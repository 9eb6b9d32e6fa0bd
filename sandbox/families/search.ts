import { type Family, page } from '../family.ts';
import { plain } from '../seed/people.ts';

interface SearchQuery {
  first?: string;
  pagesize?: string;
  text?: string;
  filterByResourceType?: string;
}

/** The global search: each family adds what its pods hold. */
export const family: Family = {
  calls: (api, world) => {
    api.get<{ Querystring: SearchQuery }>('/search/list', ({ user, query }) => {
      const { text = '', filterByResourceType: podType = 'All' } = query;
      const wanted = plain(text.trim());
      const found = world.families
        .flatMap(({ search = {} }) => Object.entries(search))
        .filter(([type]) => podType === 'All' || podType === type)
        .flatMap(([, find]) => find(user, world))
        .filter(({ preTitle, title }) =>
          plain(`${preTitle ?? ''} ${title.replace(/<[^>]*>/g, '')}`).includes(wanted),
        );
      return page(found, query.first, query.pagesize);
    });
  },
};
