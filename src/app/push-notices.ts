import { inject, Service } from '@angular/core';
import { firstValueFrom, takeUntil } from 'rxjs';
import { noticeKind, pushKind, TargetRouter } from '../navigation/target-router';
import { Device } from '../platform/device';
import { Network } from '../platform/network';
import { type PushAdditionalData, PushClient } from '../platform/push';
import { NativeStore } from '../platform/store';
import { parseId } from '../records/parse-id';
import type { NotificationTO } from '../records/records';
import { Api } from '../services/api';
import { Busy } from '../services/busy';
import { Menu } from '../services/menu';
import { Notifications } from '../services/notifications';
import { ReadMarks } from '../services/read-marks';
import { retryUntilAnswered } from '../services/until-reached';
import type { DeviceRegistration } from './sign-out';

/** The pods' keys in the menu, for the types of push notifications that have another name. */
const podKeys = new Map([
  ['event', 'events'],
  ['contactUs', 'contactus'],
  ['service', 'task'],
  ['photobookPicture', 'photoBook'],
  ['batidaAlteracao', 'timeCard'],
  ['gradeHorario', 'timeCard'],
  ['erpUsersFerias', 'vacations'],
]);

/** Registers this device for push notifications, counts those that arrive, and opens the page of a tapped one. */
@Service()
export class PushNotices {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly client = inject(PushClient);
  private readonly device = inject(Device);
  private readonly menu = inject(Menu);
  private readonly network = inject(Network);
  private readonly notifications = inject(Notifications);
  private readonly readMarks = inject(ReadMarks);
  private readonly store = inject(NativeStore);
  private readonly targets = inject(TargetRouter);

  constructor() {
    this.client.ids.subscribe((id) => void this.register(id).catch(console.error));
    this.client.received.subscribe((data) => this.count(data));
    this.client.opened.subscribe((data) => void this.open(data).catch(console.error));
  }

  start(): void {
    const subscribe = () => void this.client.subscribe().catch(console.error);
    subscribe();
    // Without a network the device gets no push token.
    this.network.back.pipe(takeUntil(this.client.ids)).subscribe(subscribe);
  }

  private async register(token: string): Promise<void> {
    const uuid = await this.device.id().catch(() => '');
    const query = { type: 'MOBILE', deviceToken: token, uuid };
    await firstValueFrom(
      this.api.withoutRefresh
        .send('POST', '/userdata/updateUserDeviceId', query, query)
        .pipe(retryUntilAnswered()),
    );
    await this.store.set('deviceToken', { token, uuid } satisfies DeviceRegistration);
  }

  /**
   * Opens the page of a tapped push notification. The data that marks it as read, and the person who sent a request,
   * are only in the notification centre's entry for it.
   */
  private async open(data: PushAdditionalData): Promise<void> {
    const kind = pushKind(data.entityType);
    const notice = this.find(data).catch(console.error);
    // The page shows the team's requests in another list than the user's own, so it needs to know who sent the request.
    const isRequest = kind === 'timeCard' || kind === 'vacations';
    const outcome = isRequest ? await this.busy.run(notice) : undefined;
    const userId = outcome?.ok && outcome.value?.createdBy?.id;
    if (!(await this.targets.navByPush(data, userId ? { userId } : undefined))) return;
    const { entityType, resourceId } = (await notice) ?? {};
    if (entityType) this.readMarks.read(entityType, parseId(resourceId) ?? 0);
  }

  private async find({ entityType, entityId }: PushAdditionalData): Promise<NotificationTO | undefined> {
    const notices = await firstValueFrom(
      this.api.getList<NotificationTO>('/notification/list', { pageNumber: 0, pageSize: 10 }),
    );
    return notices.find(
      ({ resourceType, resourceId }) =>
        noticeKind(resourceType) === pushKind(entityType) && parseId(resourceId) === parseId(entityId),
    );
  }

  private count({ entityType }: PushAdditionalData): void {
    if (!entityType) return;
    this.menu.addToPodCount(podKeys.get(entityType) ?? entityType, 1);
    this.notifications.refreshNotificationsCount();
  }
}
