import Type from 'typebox';
import type { CountedKeywordTO, KeywordContentTO } from '../../../src/pages/skills/records.ts';
import type { KeywordTO } from '../../../src/records/records.ts';
import { getNextId } from '../../content-store.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { getPage, Id, IdParams, PageQuery } from '../../schemas.ts';
import { type Person, toLowerCaseWithoutAccents } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { getProfile } from '../directory/profiles.ts';

const podTypes: Record<string, string> = {
  NEWS: 'news',
  VIDEOS: 'video',
  CMS: 'cms',
  POLL: 'poll',
  WIKI: 'wiki',
  EVENTS: 'events',
  BLOG_POST: 'blog',
};

const listPeopleWithKeyword = ({ company }: World, id: number): Person[] =>
  company.people.filter(
    (person) => person.active && getProfile(person).keywords?.some((keyword) => keyword.id === id),
  );

/** Returns the content with this keyword in one section of the app. Leaves out what the person has no access to. */
function listContentWithKeyword(world: World, user: Person, id: number, podType: string): KeywordContentTO[] {
  return world.features.flatMap(({ taggedContents }) =>
    (taggedContents?.[podType]?.(user, world) ?? [])
      .filter(({ keywords }) => keywords?.some((keyword) => keyword.id === id))
      .map(({ keywords: _keywords, ...content }) => ({ ...content, podType })),
  );
}

const PageWithTextQuery = Type.Object({
  ...PageQuery('start', 'length'),
  'search[value]': Type.Optional(Type.String()),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const { keywords } = company;
    const find = (id: number): KeywordTO => {
      const keyword = keywords.find((keyword) => keyword.id === id);
      if (!keyword) throw new HttpError(404, 'Este interesse não existe mais');
      return keyword;
    };

    api.get('/keyword/list', () => keywords);

    api.get('/keyword/list/pagination', { schema: { querystring: PageWithTextQuery } }, ({ user, query }) => {
      const wanted = toLowerCaseWithoutAccents(query['search[value]'] ?? '');
      const found = keywords.filter(({ name }) => toLowerCaseWithoutAccents(name).includes(wanted));
      return {
        data: getPage(found, query).map((keyword): CountedKeywordTO => {
          const countUsers = listPeopleWithKeyword(world, keyword.id).length;
          const contents = Object.values(podTypes).flatMap((type) =>
            listContentWithKeyword(world, user, keyword.id, type),
          );
          return { ...keyword, countUsers, count: countUsers + contents.length };
        }),
      };
    });

    api.get(
      '/keyword/:id/list/users',
      { schema: { params: IdParams, querystring: PageWithTextQuery } },
      ({ params, query }) => {
        const people = listPeopleWithKeyword(world, find(params.id).id);
        return { users: getPage(people, query).map((person) => company.toUserTO(person)) };
      },
    );

    const Counted = Type.Object({ podIds: Type.Array(Id) });
    api.post(
      '/keyword/count/content/:id',
      { schema: { params: IdParams, body: Counted } },
      ({ user, params, body }) =>
        world.features
          .flatMap(({ pods = [] }) => pods)
          .filter(({ podType }) => Object.values(podTypes).includes(podType))
          .filter((pod) => body.podIds.includes(world.getMenuEntryId(pod)))
          .map(({ podType, title }) => ({
            podType,
            title,
            count: listContentWithKeyword(world, user, find(params.id).id, podType).length,
          })),
    );

    const Kind = Type.Object({ id: Id, type: Type.Enum(Object.keys(podTypes)) });
    api.get(
      '/keyword/:id/list/:type',
      { schema: { params: Kind, querystring: PageWithTextQuery } },
      ({ user, params, query }) => ({
        contents: getPage(listContentWithKeyword(world, user, params.id, podTypes[params.type]), query),
      }),
    );

    const New = Type.Object({ name: Type.String({ pattern: '\\S' }) });
    /** Creates a keyword. If a keyword with this name already exists, it is returned instead. */
    api.post('/keyword/', { schema: { body: New } }, ({ body }): KeywordTO => {
      const name = body.name.trim();
      const known = keywords.find(
        (keyword) => toLowerCaseWithoutAccents(keyword.name) === toLowerCaseWithoutAccents(name),
      );
      if (known) return known;
      const created = { id: getNextId(keywords), name };
      keywords.push(created);
      return created;
    });
  },

  pods: [
    {
      group: 'Pessoas',
      position: 6,
      podType: 'keyword',
      podTypeForMobile: 'Labels',
      title: 'Interesses',
      icon: 'fa-hashtag',
    },
  ],
};
