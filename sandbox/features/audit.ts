import Type from 'typebox';
import type { BasicOperation } from '../../src/records/records.ts';
import type { Feature } from '../feature.ts';
import { ReadLog } from '../read-log.ts';
import { ById, page, Part } from '../schemas.ts';
import type { Person } from '../seed/people.ts';

/** The permission to see who has read a kind of content. */
const managers: Record<string, BasicOperation> = {
  news: 'MANAGER_NEWS',
  video: 'MANAGER_VIDEO',
  PhotoBook: 'MANAGER_PHOTOBOOK',
};

const OfKind = Type.Object({
  resourceType: Type.Union(Object.keys(managers).map((kind) => Type.Literal(kind))),
  ...Part('start', 'length'),
});

/** Read audits: who has read the content that managers have published. */
export const feature: Feature = {
  calls: (api, world) => {
    const readings = world.get(ReadLog);
    const check = (user: Person, kind: string) => {
      world.company.requireManager(user, managers[kind]);
    };

    api.get(
      '/audit/analytic/:id',
      { schema: { params: ById, querystring: OfKind } },
      ({ user, params, query }) => {
        check(user, query.resourceType);
        return readings.countByDay(query.resourceType, params.id);
      },
    );

    api.get(
      '/audit/report/:id',
      { schema: { params: ById, querystring: OfKind } },
      ({ user, params, query }) => {
        check(user, query.resourceType);
        const list = readings.listReaders(query.resourceType, params.id, world.company.people);
        return { data: { list: page(list, query) } };
      },
    );
  },
};
