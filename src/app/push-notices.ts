import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Device } from '../platform/device';
import { type PushAdditionalData, PushClient } from '../platform/push';
import { NativeStore } from '../platform/store';
import { Api } from '../services/api';
import { Menu } from '../services/menu';
import { Notifications } from '../services/notifications';
import type { DeviceRegistration } from './sign-out';
import { TargetRouter } from '../navigation/target-router';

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
  private readonly client = inject(PushClient);
  private readonly device = inject(Device);
  private readonly menu = inject(Menu);
  private readonly notifications = inject(Notifications);
  private readonly store = inject(NativeStore);
  private readonly targets = inject(TargetRouter);

  constructor() {
    this.client.ids.subscribe((id) => void this.register(id).catch(console.error));
    this.client.received.subscribe((data) => this.count(data));
    this.client.opened.subscribe((data) => void this.targets.navByPush(data).catch(console.error));
  }

  start(): void {
    void this.client.subscribe().catch(console.error);
  }

  private async register(token: string): Promise<void> {
    const uuid = await this.device.id().catch(() => '');
    const query = { type: 'MOBILE', deviceToken: token, uuid };
    await firstValueFrom(this.api.send('POST', '/userdata/updateUserDeviceId', query, query));
    await this.store.set('deviceToken', { token, uuid } satisfies DeviceRegistration);
  }

  private count({ entityType }: PushAdditionalData): void {
    if (!entityType) return;
    const podKey = podKeys.get(entityType) ?? entityType;
    this.menu.incrementPodCount(podKey);
    this.menu.incrementFooterPodCount(podKey);
    this.notifications.refreshNotificationsCount();
  }
}
