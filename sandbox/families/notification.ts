import { type Family, page } from '../family.ts';
import { noticeKinds } from '../seed/notices.ts';

export const family: Family = {
  calls: (api, { notices }) => {
    api.get<{ Querystring: { pageNumber: string; pageSize: string } }>(
      '/notification/list',
      ({ user, query }) => page(notices.of(user), query.pageNumber, query.pageSize),
    );

    api.get('/notification/count', ({ user }, reply) =>
      reply.type('text/plain').send(String(notices.countUnread(user))),
    );

    api.put<{ Querystring: { entityType: string; resourceId: string } }>(
      '/notification/readNotification',
      ({ user, query }, reply) => {
        for (const notice of notices.of(user)) {
          if (notice.entityType === query.entityType && notice.resourceId === Number(query.resourceId))
            notice.unread = false;
        }
        return reply.type('text/plain').send('OK');
      },
    );

    api.put('/notification/readAllExceptAbonoRequest', ({ user }, reply) => {
      for (const notice of notices.of(user)) if (!noticeKinds[notice.kind].pending) notice.unread = false;
      return reply.type('text/plain').send('OK');
    });
  },
};
