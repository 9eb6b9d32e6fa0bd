import { inject, Service } from '@angular/core';
import { Navigation } from '../navigation/navigation';
import type { Params } from '../navigation/page-registry';
import { type ContentKind, findContentKindOfNotification, TargetRouter } from '../navigation/target-router';
import { parseRecordId } from '../records/parse-id';
import type { NotificationTO } from '../records/records';
import { ReadMarks } from '../services/read-marks';

/** The content that a notification leads to, with additional parameters for its page. */
interface NotificationTarget {
  kind: ContentKind;
  id?: unknown;
  params?: Params;
}

/** Finds the content that a tap on the notification opens. Returns undefined if the app has no page for it. */
export function findContentOfNotification(notification: NotificationTO): NotificationTarget | undefined {
  const { resourceType, resourceId: id, notificationAction, createdBy, receiveUser } = notification;
  const kind = findContentKindOfNotification(resourceType);
  const parentId = parseRecordId(notification.parentId) ?? 0;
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
      // Managers open the answers of the employee. Employees open the result of their own evaluation.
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
export class NotificationCentre {
  private readonly navigation = inject(Navigation);
  private readonly readMarks = inject(ReadMarks);
  private readonly targetRouter = inject(TargetRouter);

  async presentNotificationsModal(): Promise<void> {
    this.readMarks.markAllNotificationsAsRead();
    const notice: NotificationTO | undefined = await this.navigation.openModal('NotificationsPage');
    const subject = notice && findContentOfNotification(notice);
    if (!subject) return;
    const { kind, id, params } = subject;
    if (await this.targetRouter.openContent(kind, id, { params, isFromNotification: true }))
      this.readMarks.markNotificationsAboutRecordAsRead(
        notice.entityType,
        parseRecordId(notice.resourceId) ?? 0,
      );
  }
}
