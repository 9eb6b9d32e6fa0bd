import { inject, injectAsync, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Subject } from 'rxjs';
import { settings } from '../settings/settings';
import { Device } from './device';

/** The record that a push notification is about. The push service may turn the ids into text. */
export interface PushAdditionalData {
  entityType?: string;
  entityId?: unknown;
  parentId?: unknown;
}

/** A notification from the sandbox, which takes the place of the push service. */
interface FedNotice {
  title: string;
  body: string;
  additionalData: PushAdditionalData;
}

/** Receives push notifications. With the sandbox it also displays them. */
@Service()
export class PushClient {
  private readonly device = inject(Device);
  private readonly toasts = injectAsync(() =>
    import('@ionic/angular/toast-controller').then(({ ToastController }) => ToastController),
  );

  /** Emits the token that identifies this installation to the push service. The token may change while the app runs. */
  readonly ids = new Subject<string>();
  readonly received = new Subject<PushAdditionalData>();
  readonly opened = new Subject<PushAdditionalData>();

  private readonly isOn = settings.hasPush && Capacitor.isNativePlatform();
  private listening?: Promise<unknown>;
  private feed?: EventSource;

  async subscribe(): Promise<void> {
    if (settings.pushFeedUrl) return this.openFeed(settings.pushFeedUrl);
    if (!this.isOn) return;
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await (this.listening ??= this.listen());
    const { receive } = await PushNotifications.requestPermissions();
    if (receive === 'granted') await PushNotifications.register();
  }

  async unsubscribe(): Promise<void> {
    this.feed?.close();
    this.feed = undefined;
    if (!this.isOn) return;
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await PushNotifications.unregister();
  }

  private async listen(): Promise<void> {
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await PushNotifications.addListener('registration', ({ value }) => this.ids.next(value));
    await PushNotifications.addListener('registrationError', ({ error }) => console.error(error));
    await PushNotifications.addListener('pushNotificationReceived', ({ data }) =>
      this.received.next(data as PushAdditionalData),
    );
    await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
      this.opened.next(notification.data as PushAdditionalData),
    );
  }

  private async openFeed(address: string): Promise<void> {
    const id = await this.device.id();
    this.feed?.close();
    this.feed = new EventSource(`${address}?deviceToken=${encodeURIComponent(id)}`);
    this.feed.onmessage = ({ data }: MessageEvent<string>) => void this.show(JSON.parse(data) as FedNotice);
    this.ids.next(id);
  }

  /** Displays the notification like a phone does. The button "Abrir" opens it in the app. */
  private async show({ title, body, additionalData }: FedNotice): Promise<void> {
    this.received.next(additionalData);
    const toasts = await this.toasts();
    const banner = await toasts.create({
      header: title,
      message: body,
      position: 'top',
      duration: 8_000,
      buttons: [{ text: 'Abrir', handler: () => this.opened.next(additionalData) }],
    });
    await banner.present();
  }
}
