import { inject, injectAsync, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Subject } from 'rxjs';
import { settings } from '../settings/settings';
import { Device } from './device';

/** The record that a push notification is about. The ids may arrive as numbers or as text. */
export interface PushAdditionalData {
  entityType?: string;
  entityId?: unknown;
  parentId?: unknown;
}

/** A notification from the sandbox, which replaces the push service during development. */
interface SandboxNotification {
  title: string;
  body: string;
  additionalData: PushAdditionalData;
}

/** Receives push notifications. During development they come from the sandbox, and this class also displays them. */
@Service()
export class PushClient {
  private readonly device = inject(Device);
  private readonly toastController = injectAsync(() =>
    import('@ionic/angular/toast-controller').then(({ ToastController }) => ToastController),
  );

  /** Emits the token that identifies this installation to the push service. The token may change while the app runs. */
  readonly pushTokenReceived = new Subject<string>();
  readonly pushNotificationReceived = new Subject<PushAdditionalData>();
  readonly pushNotificationOpened = new Subject<PushAdditionalData>();

  private readonly hasPushService = settings.hasPush && Capacitor.isNativePlatform();
  private listenersAdded?: Promise<unknown>;
  private sandboxFeed?: EventSource;

  async subscribeToPushNotifications(): Promise<void> {
    if (settings.pushFeedUrl) return this.receiveNotificationsFromSandbox(settings.pushFeedUrl);
    if (!this.hasPushService) return;
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await (this.listenersAdded ??= this.listenToPushService());
    const { receive } = await PushNotifications.requestPermissions();
    if (receive === 'granted') await PushNotifications.register();
  }

  async unsubscribeFromPushNotifications(): Promise<void> {
    this.sandboxFeed?.close();
    this.sandboxFeed = undefined;
    if (!this.hasPushService) return;
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await PushNotifications.unregister();
  }

  private async listenToPushService(): Promise<void> {
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await PushNotifications.addListener('registration', ({ value }) => this.pushTokenReceived.next(value));
    await PushNotifications.addListener('registrationError', ({ error }) => console.error(error));
    await PushNotifications.addListener('pushNotificationReceived', ({ data }) =>
      this.pushNotificationReceived.next(data as PushAdditionalData),
    );
    await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
      this.pushNotificationOpened.next(notification.data as PushAdditionalData),
    );
  }

  private async receiveNotificationsFromSandbox(address: string): Promise<void> {
    const id = await this.device.getDeviceId();
    this.sandboxFeed?.close();
    this.sandboxFeed = new EventSource(`${address}?deviceToken=${encodeURIComponent(id)}`);
    this.sandboxFeed.onmessage = ({ data }: MessageEvent<string>) =>
      void this.showNotificationBanner(JSON.parse(data) as SandboxNotification);
    this.pushTokenReceived.next(id);
  }

  /** Displays the notification like a phone does. The button "Abrir" opens it in the app. */
  private async showNotificationBanner({ title, body, additionalData }: SandboxNotification): Promise<void> {
    this.pushNotificationReceived.next(additionalData);
    const toasts = await this.toastController();
    const banner = await toasts.create({
      header: title,
      message: body,
      position: 'top',
      duration: 8_000,
      buttons: [{ text: 'Abrir', handler: () => this.pushNotificationOpened.next(additionalData) }],
    });
    await banner.present();
  }
}
