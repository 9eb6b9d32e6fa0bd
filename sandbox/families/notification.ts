import Type from 'typebox';
import type { Family } from '../family.ts';
import { page, Part } from '../schemas.ts';
import { noticeKinds } from '../seed/notices.ts';

export const family: Family = {
  calls: (api, { notices }) => {
    api.get(
      '/notification/list',
      { schema: { querystring: Type.Object(Part('pageNumber', 'pageSize')) } },
      ({ user, query }) => page(notices.of(user), query),
    );

    api.get('/notification/count', ({ user }) => String(notices.countUnread(user)));

    api.put(
      '/notification/readNotification',
      { schema: { querystring: Type.Object({ entityType: Type.String(), resourceId: Type.Integer() }) } },
      ({ user, query }) => {
        for (const notice of notices.of(user)) {
          if (notice.entityType === query.entityType && notice.resourceId === query.resourceId)
            notice.unread = false;
        }
        return 'OK';
      },
    );

    api.put('/notification/readAllExceptAbonoRequest', ({ user }) => {
      for (const notice of notices.of(user)) if (!noticeKinds[notice.kind].pending) notice.unread = false;
      return 'OK';
    });
  },
};
