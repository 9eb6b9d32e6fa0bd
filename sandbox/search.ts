import type { SearchResultTO } from '../src/shared/records.ts';
import { type Family, page } from './family.ts';
import { type Person, plain } from './seed/people.ts';

/** What the person may find in a pod, the newest first. */
type Source = (user: Person) => SearchResultTO[];

/** The global search: each path family adds what its pod holds. */
export class Search {
  private readonly sources: { podType: string; list: Source }[] = [];

  add(podType: string, list: Source): void {
    this.sources.push({ podType, list });
  }

  find(user: Person, text: string, podType: string): SearchResultTO[] {
    const wanted = plain(text.trim());
    return this.sources
      .filter((source) => podType === 'All' || podType === source.podType)
      .flatMap(({ list }) => list(user))
      .filter(({ preTitle, title }) =>
        plain(`${preTitle} ${title.replace(/<[^>]*>/g, '')}`).includes(wanted),
      );
  }
}

interface SearchQuery {
  first?: string;
  pagesize?: string;
  text?: string;
  filterByResourceType?: string;
}

export const search: Family = (api, { search }) => {
  api.get<{ Querystring: SearchQuery }>('/search/list', ({ user, query }) =>
    page(
      search.find(user, query.text ?? '', query.filterByResourceType ?? 'All'),
      query.first,
      query.pagesize,
    ),
  );
};
