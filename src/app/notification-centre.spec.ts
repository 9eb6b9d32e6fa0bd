import { expect, it } from 'vitest';
import { findContentOfNotification } from './notification-centre';

const notification = { entityType: 'X', resourceId: 5, createdOn: 0, label: '' };
const evaluation = { resourceType: 'x.ADFControl', createdBy: { id: 8 }, receiveUser: { id: 9 } };

it.each([
  [{ resourceType: 'entity.NewsItem' }, { kind: 'news', id: 5 }],
  [{ resourceType: 'NewsItem' }, undefined],
  [{ resourceType: 'entity.Other' }, undefined],
  [{}, undefined],
  [{ resourceType: 'x.ErpUsersFerias' }, { kind: 'vacations' }],
  [{ resourceType: 'x.ErpRequestCracha' }, { kind: 'hrRequests' }],
  [{ resourceType: 'x.ErpRequestSeguroVida' }, { kind: 'hrBenefits' }],
  [{ resourceType: 'x.ErpUsersRg' }, { kind: 'hrProfile' }],
  [
    { resourceType: 'x.PhotoBookPicture', parentId: 3 },
    { kind: 'photoBook', id: 5, params: { parentId: 3 } },
  ],
  [
    { resourceType: 'x.ChatPost', parentId: 4 },
    { kind: 'chat', id: 4 },
  ],
  [{ resourceType: 'x.ChatPost' }, undefined],
  [
    { ...evaluation, notificationAction: 'ADF_CONTROL_EVALUATED_ANSWER' },
    { kind: 'adfResult', id: 5, params: { userId: 8, isManagerView: true } },
  ],
  [
    { ...evaluation, notificationAction: 'ADF_CONTROL_EVALUATOR_ANSWER' },
    { kind: 'adfResult', id: 5, params: { userId: 9, isManagerView: false } },
  ],
  [{ ...evaluation, notificationAction: 'ADF_OTHER' }, undefined],
])('a tap on a notification with the fields %o opens %o', (fields, subject) => {
  const found = findContentOfNotification({ ...notification, ...fields });
  if (subject) expect(found).toMatchObject(subject);
  else expect(found).toBeUndefined();
});
