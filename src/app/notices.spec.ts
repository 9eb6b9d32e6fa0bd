import { expect, it } from 'vitest';
import { notificationTarget } from './notices';

const notice = { entityType: 'X', resourceId: 5, createdOn: 0, label: '' };

it.each([
  [{ resourceType: 'entity.NewsItem' }, { podTypeForMobile: 'NewsDetail', pushPage: true }],
  [{ resourceType: 'NewsItem' }, undefined],
  [{ resourceType: 'entity.Other' }, undefined],
  [{}, undefined],
  [{ resourceType: 'x.ErpUsersFerias' }, { podTypeForMobile: 'Vacations', pushPage: false }],
  [{ resourceType: 'x.ErpRequestCracha' }, { podTypeForMobile: 'ErpRequests', pushPage: false }],
  [{ resourceType: 'x.ErpRequestSeguroVida' }, { podTypeForMobile: 'ErpBenefits', pushPage: false }],
  [{ resourceType: 'x.ErpUsersRg' }, { podTypeForMobile: 'ErpUserProfileRequests', pushPage: false }],
  [
    { resourceType: 'x.PhotoBookPicture', parentId: 3 },
    { podTypeForMobile: 'PhotoBookDetail', parentId: 3 },
  ],
  [
    { resourceType: 'x.ChatPost', parentId: 4 },
    { podTypeForMobile: 'MessageDetailPage', idChat: 4 },
  ],
  [{ resourceType: 'x.ChatPost' }, undefined],
  [
    {
      resourceType: 'x.ADFControl',
      notificationAction: 'ADF_CONTROL_EVALUATED_ANSWER',
      createdBy: { id: 8 },
      receiveUser: { id: 9 },
    },
    { podTypeForMobile: 'AdfUserResult', userId: 8, isManagerView: true },
  ],
  [
    {
      resourceType: 'x.ADFControl',
      notificationAction: 'ADF_CONTROL_EVALUATOR_ANSWER',
      createdBy: { id: 8 },
      receiveUser: { id: 9 },
    },
    { podTypeForMobile: 'AdfUserResult', userId: 9, isManagerView: false },
  ],
  [{ resourceType: 'x.ADFControl', notificationAction: 'ADF_OTHER' }, undefined],
])('leads from %o to its screen', (fields, target) => {
  const found = notificationTarget({ ...notice, ...fields });
  if (target) expect(found).toMatchObject({ ...target, entityType: 'X', resourceId: 5 });
  else expect(found).toBeUndefined();
});
