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

/** Kinds of notices whose pod has another key in the menu. */
const podKeys = new Map([
  ['event', 'events'],
  ['contactUs', 'contactus'],
  ['service', 'task'],
  ['photobookPicture', 'photoBook'],
  ['batidaAlteracao', 'timeCard'],
  ['gradeHorario', 'timeCard'],
  ['erpUsersFerias', 'vacations'],
]);

/** Registers this device for its user's notices, counts those that arrive and opens those that are touched. */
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
    // Without a network the device learns no address for its notices.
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

  /** A push does not say how it is marked read, nor whose request it tells of: the notice in the centre does. */
  private async open(data: PushAdditionalData): Promise<void> {
    const kind = pushKind(data.entityType);
    const notice = this.find(data).catch(console.error);
    // Requests of the team stand in another list than the user's own.
    const isRequest = kind === 'timeCard' || kind === 'vacations';
    const asked = isRequest ? await this.busy.run(notice) : undefined;
    const userId = asked?.ok && asked.value?.createdBy?.id;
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
