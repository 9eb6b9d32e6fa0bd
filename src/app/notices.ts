import { inject, Service } from '@angular/core';
import { Navigation } from '../navigation/navigation';
import type { PageName } from '../navigation/page-registry';
import { noticeKind, type Target, targets } from '../navigation/target-router';
import type { NotificationTO } from '../records/records';
import { wholeId } from '../records/whole-id';
import { Notifications } from '../services/notifications';
import { ReadMarks } from '../services/read-marks';
import { UserData } from './user-data';

/** Where a notice leads, and what marks it read. */
interface NotificationTarget {
  podTypeForMobile: PageName;
  /** Stand on top of what is on screen, or take its place. */
  pushPage: boolean;
  entityType: string;
  resourceId: number;
  parentId?: number;
  idChat?: number;
  userId?: number;
  isManagerView?: boolean;
}

/** Where the notice leads; nothing for kinds that have no screen. */
export function notificationTarget(notice: NotificationTO): NotificationTarget | undefined {
  const kind = noticeKind(notice.resourceType);
  if (!kind) {
    console.log(`Mapear navegação via notification para: ${notice.resourceType}`);
    return undefined;
  }
  const { page, root, id }: Target = targets[kind];
  const resourceId = wholeId(notice.resourceId ?? 0);
  if (id && resourceId === undefined) return undefined;
  const target: NotificationTarget = {
    podTypeForMobile: page,
    pushPage: !root,
    entityType: notice.entityType,
    resourceId: resourceId ?? 0,
  };
  const parentId = wholeId(notice.parentId) ?? 0;
  switch (kind) {
    case 'photoBook':
      return { ...target, parentId };
    case 'chat':
      return parentId ? { ...target, idChat: parentId } : undefined;
    case 'timeCard':
    case 'vacations':
      return { ...target, userId: notice.createdBy?.id ?? 0 };
    case 'adfResult':
      return evaluationTarget(notice, target);
    default:
      return target;
  }
}

/** A manager is led to the answers of the evaluated person, that person to their own result. */
function evaluationTarget(
  { notificationAction, createdBy, receiveUser }: NotificationTO,
  target: NotificationTarget,
): NotificationTarget | undefined {
  switch (notificationAction) {
    case 'ADF_CONTROL_EVALUATED_ANSWER':
      return { ...target, userId: createdBy?.id ?? 0, isManagerView: true };
    case 'ADF_CONTROL_EVALUATOR_ANSWER':
      return { ...target, userId: receiveUser?.id ?? 0, isManagerView: false };
    default:
      return undefined;
  }
}

/** Opens the notification centre, and what is chosen there. */
@Service()
export class Notices {
  private readonly notifications = inject(Notifications);
  private readonly navigation = inject(Navigation);
  private readonly data = inject(UserData);
  private readonly readMarks = inject(ReadMarks);

  async presentNotificationsModal(): Promise<void> {
    this.notifications
      .readAllNotificationsExceptAbonoRequest()
      .subscribe({ next: () => this.data.renewPods(), error: console.error });
    this.notifications.clearNotificationsCount();
    const target: NotificationTarget | undefined = await this.navigation.openModal('NotificationsPage');
    if (target) await this.openNotification(target);
  }

  private async openNotification(target: NotificationTarget): Promise<void> {
    const { podTypeForMobile, pushPage, resourceId } = target;
    const { parentId = 0, userId = 0, isManagerView = false, idChat = 0 } = target;
    const params = { id: resourceId, parentId, userId, isManagerView, idChat };
    // It would keep the focus while it is open.
    await this.navigation.closeMenu();
    const isOpen = pushPage
      ? await this.navigation.pushOver(podTypeForMobile, params)
      : await this.navigation.setRoot(podTypeForMobile, params);
    if (!isOpen) return;
    this.readMarks.read(target.entityType, resourceId);
  }
}
