import { inject, Service } from '@angular/core';
import { firstValueFrom, takeUntil } from 'rxjs';
import {
  findContentKindOfNotification,
  findContentKindOfPushNotification,
  TargetRouter,
} from '../navigation/target-router';
import { Device } from '../platform/device';
import { PreferencesStore } from '../platform/device-stores';
import { Network } from '../platform/network';
import { type PushAdditionalData, PushClient } from '../platform/push';
import { parseRecordId } from '../records/parse-id';
import type { NotificationTO } from '../records/records';
import { AppEvents } from '../services/app-events';
import { Menu } from '../services/menu';
import { Notifications } from '../services/notifications';
import { Busy } from '../services/overlays/busy';
import { ReadMarks } from '../services/read-marks';
import { Api } from '../services/server/api';
import { retryUntilAcceptedOrRejected } from '../services/server/request-retries';
import type { DeviceRegistration } from './sign-out';

/**
 * For each type of push notification, the key of the menu entry whose unread counter goes up. A type that is not listed
 * here is itself the key of its menu entry.
 */
const podKeysByPushType = new Map([
  ['event', 'events'],
  ['contactUs', 'contactus'],
  ['service', 'task'],
  ['photobookPicture', 'photoBook'],
  ['batidaAlteracao', 'timeCard'],
  ['gradeHorario', 'timeCard'],
  ['erpUsersFerias', 'vacations'],
]);

/**
 * Registers this device for push notifications, counts received notifications, and opens a notification that is tapped.
 */
@Service()
export class PushNotifications {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly pushClient = inject(PushClient);
  private readonly device = inject(Device);
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly network = inject(Network);
  private readonly notifications = inject(Notifications);
  private readonly readMarks = inject(ReadMarks);
  private readonly store = inject(PreferencesStore);
  private readonly targetRouter = inject(TargetRouter);

  constructor() {
    this.pushClient.pushTokenReceived.subscribe(
      (id) => void this.registerDeviceForPush(id).catch(console.error),
    );
    this.pushClient.pushNotificationReceived.subscribe((data) => this.countNotification(data));
    this.pushClient.pushNotificationOpened.subscribe(
      (data) => void this.openTappedNotification(data).catch(console.error),
    );
  }

  subscribeToPushNotifications(): void {
    const subscribe = () => void this.pushClient.subscribeToPushNotifications().catch(console.error);
    subscribe();
    // Without a network the device gets no push token, so it subscribes again when the network is back.
    this.network.reconnected.pipe(takeUntil(this.pushClient.pushTokenReceived)).subscribe(subscribe);
  }

  private async registerDeviceForPush(token: string): Promise<void> {
    const uuid = await this.device.getDeviceId().catch(() => '');
    const query = { type: 'MOBILE', deviceToken: token, uuid };
    await firstValueFrom(
      this.api.withoutRefresh
        .send('POST', '/userdata/updateUserDeviceId', query, query)
        .pipe(retryUntilAcceptedOrRejected()),
    );
    await this.store.set('deviceToken', { token, uuid } satisfies DeviceRegistration);
  }

  /** Opens the page of a push notification that the user has tapped, and marks the notification as read. */
  private async openTappedNotification(data: PushAdditionalData): Promise<void> {
    const kind = findContentKindOfPushNotification(data.entityType);
    const notice = this.findEntryInNotificationCentre(data).catch(console.error);
    // Managers have two lists: their own requests and those of their team. To open the right one, the page needs the id
    // of the person who has made the request.
    const isRequest = kind === 'timeCard' || kind === 'vacations';
    const outcome = isRequest ? await this.busy.run(notice) : undefined;
    const userId = outcome?.ok && outcome.value?.createdBy?.id;
    if (!(await this.targetRouter.navByPush(data, userId ? { userId } : undefined))) return;
    const { entityType, resourceId } = (await notice) ?? {};
    if (entityType)
      this.readMarks.markNotificationsAboutRecordAsRead(entityType, parseRecordId(resourceId) ?? 0);
    // The opened page may have been counted as unread in the menu.
    else this.events.publish('updateNotificationCount');
  }

  private async findEntryInNotificationCentre({
    entityType,
    entityId,
  }: PushAdditionalData): Promise<NotificationTO | undefined> {
    const notices = await firstValueFrom(
      this.api.getList<NotificationTO>('/notification/list', { pageNumber: 0, pageSize: 10 }),
    );
    return notices.find(
      ({ resourceType, resourceId }) =>
        findContentKindOfNotification(resourceType) === findContentKindOfPushNotification(entityType) &&
        parseRecordId(resourceId) === parseRecordId(entityId),
    );
  }

  private countNotification({ entityType }: PushAdditionalData): void {
    if (!entityType) return;
    this.menu.addToUnreadCountOfMenuEntry(podKeysByPushType.get(entityType) ?? entityType, 1);
    this.notifications.refreshNotificationsCount();
  }
}
