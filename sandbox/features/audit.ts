import Type from 'typebox';
import type { BasicOperation } from '../../src/records/records.ts';
import type { Feature } from '../feature.ts';
import { ReadLog } from '../read-log.ts';
import { getPage, IdParams, PageQuery } from '../schemas.ts';
import type { Person } from '../seed/people.ts';

/** For each kind of content, the permission that a user needs to see who has read it. */
const permissions: Record<string, BasicOperation> = {
  news: 'MANAGER_NEWS',
  video: 'MANAGER_VIDEO',
  PhotoBook: 'MANAGER_PHOTOBOOK',
};

const AuditQuery = Type.Object({
  resourceType: Type.Union(Object.keys(permissions).map((kind) => Type.Literal(kind))),
  ...PageQuery('start', 'length'),
});

/** The server calls with which managers see who has read their content. */
export const feature: Feature = {
  calls: (api, world) => {
    const readings = world.get(ReadLog);
    const requireAccess = (user: Person, kind: string) => {
      world.company.requirePermission(user, permissions[kind]);
    };

    api.get(
      '/audit/analytic/:id',
      { schema: { params: IdParams, querystring: AuditQuery } },
      ({ user, params, query }) => {
        requireAccess(user, query.resourceType);
        return readings.countReadersByDay(query.resourceType, params.id);
      },
    );

    api.get(
      '/audit/report/:id',
      { schema: { params: IdParams, querystring: AuditQuery } },
      ({ user, params, query }) => {
        requireAccess(user, query.resourceType);
        const list = readings.listReaders(query.resourceType, params.id, world.company.people);
        return { data: { list: getPage(list, query) } };
      },
    );
  },
};
