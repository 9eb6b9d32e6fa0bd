import Type from 'typebox';
import type { Feature } from '../feature.ts';
import { getPage, PageQuery } from '../schemas.ts';
import { TimeCardRequestStore } from './time-card/requests.ts';

export const feature: Feature = {
  calls: (api, world) => {
    const { notices } = world;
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
        notices.markAsRead(user, query.entityType, query.resourceId);
        return 'OK';
      },
    );

    /** Leaves the requests for allowances unread that the user, as a manager, still has to decide. */
    api.put('/notification/readAllExceptAbonoRequest', ({ user }) => {
      const requests = world.get(TimeCardRequestStore);
      for (const notice of notices.listVisibleNotices(user))
        notice.unread &&=
          notice.kind === 'timeCard' &&
          requests.getContentVisibleTo(notice.resourceId, user).status === 'REQUESTED';
      return 'OK';
    });
  },
};
