import Type from 'typebox';
import type { Feature } from '../feature.ts';
import { getPage, PageQuery } from '../schemas.ts';
import { noticeKinds } from '../seed/notices.ts';

export const feature: Feature = {
  calls: (api, { notices }) => {
    api.get(
      '/notification/list',
      { schema: { querystring: Type.Object(PageQuery('pageNumber', 'pageSize')) } },
      ({ user, query }) => getPage(notices.listVisibleNotices(user), query),
    );

    api.get('/notification/count', ({ user }) => String(notices.countUnreadNotices(user)));

    api.put(
      '/notification/readNotification',
      { schema: { querystring: Type.Object({ entityType: Type.String(), resourceId: Type.Integer() }) } },
      ({ user, query }) => {
        for (const notice of notices.listVisibleNotices(user)) {
          if (notice.entityType === query.entityType && notice.resourceId === query.resourceId)
            notice.unread = false;
        }
        return 'OK';
      },
    );

    api.put('/notification/readAllExceptAbonoRequest', ({ user }) => {
      for (const notice of notices.listVisibleNotices(user))
        if (!noticeKinds[notice.kind].pending) notice.unread = false;
      return 'OK';
    });
  },
};
