import { inject, Service } from '@angular/core';
import { Navigation } from '../navigation/navigation';
import type { Params } from '../navigation/page-registry';
import { noticeKind, type TargetKind, TargetRouter } from '../navigation/target-router';
import { parseId } from '../records/parse-id';
import type { NotificationTO } from '../records/records';
import { Notifications } from '../services/notifications';
import { ReadMarks } from '../services/read-marks';
import { UserData } from './user-data';

/** The content that a notification leads to, with additional parameters for its page. */
interface Subject {
  kind: TargetKind;
  id?: unknown;
  params?: Params;
}

/** Returns undefined if the notification has no page. */
export function subjectOf(notice: NotificationTO): Subject | undefined {
  const { resourceType, resourceId: id, notificationAction, createdBy, receiveUser } = notice;
  const kind = noticeKind(resourceType);
  const parentId = parseId(notice.parentId) ?? 0;
  switch (kind) {
    case undefined:
      console.log(`Mapear navegação via notification para: ${resourceType}`);
      return undefined;
    case 'photoBook':
      return { kind, id, params: { parentId } };
    case 'chat':
      return parentId ? { kind, id: parentId } : undefined;
    case 'timeCard':
    case 'vacations':
      return { kind, id, params: { userId: createdBy?.id ?? 0 } };
    case 'adfResult':
      // If the evaluated person has answered, their manager opens these answers. If the manager has answered, the
      // evaluated person opens their own result.
      if (notificationAction === 'ADF_CONTROL_EVALUATED_ANSWER')
        return { kind, id, params: { userId: createdBy?.id ?? 0, isManagerView: true } };
      if (notificationAction === 'ADF_CONTROL_EVALUATOR_ANSWER')
        return { kind, id, params: { userId: receiveUser?.id ?? 0, isManagerView: false } };
      return undefined;
    default:
      return { kind, id };
  }
}

/** Opens the notification centre, and then the page of the notification that the user has chosen in it. */
@Service()
export class Notices {
  private readonly notifications = inject(Notifications);
  private readonly navigation = inject(Navigation);
  private readonly data = inject(UserData);
  private readonly readMarks = inject(ReadMarks);
  private readonly targets = inject(TargetRouter);

  async presentNotificationsModal(): Promise<void> {
    this.notifications
      .readAllNotificationsExceptAbonoRequest()
      .subscribe({ next: () => this.data.renewPods(), error: console.error });
    this.notifications.clearNotificationsCount();
    const notice: NotificationTO | undefined = await this.navigation.openModal('NotificationsPage');
    const subject = notice && subjectOf(notice);
    if (!subject) return;
    const { kind, id, params } = subject;
    if (await this.targets.open(kind, id, { params, isFromOutside: true }))
      this.readMarks.read(notice.entityType, parseId(notice.resourceId) ?? 0);
  }
}
