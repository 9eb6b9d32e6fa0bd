import { inject, Service } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { PreferencesStore } from '../platform/device-stores';
import { PushClient } from '../platform/push';
import { ShareSheet } from '../platform/share';
import { Busy } from '../services/overlays/busy';
import { PresenceLog } from '../services/presence-log';
import { Api } from '../services/server/api';
import { AuthService } from '../services/server/auth';

/** Identifies this device for push notifications. */
export interface DeviceRegistration {
  token: string;
  uuid: string;
}

/** Limits the wait for the server, so that signing out also works without a network. */
const DEVICE_DEREGISTRATION_TIMEOUT_MS = 10_000;
const ATTENDANCE_UPLOAD_TIMEOUT_MS = 5_000;

/**
 * Ends the session of this device, in this order:
 * 1. The attendance records of events are sent. Unsent records stay stored until the user's next sign-in.
 * 2. The device is deregistered from push notifications.
 * 3. Files that the user has shared with other apps are deleted from the device.
 * 4. `AuthService` deletes the session's token and publishes the end of the session. `Session` then reloads the app.
 *
 * The user is signed out even if one of the first steps fails.
 */
@Service()
export class SignOut {
  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly busy = inject(Busy);
  private readonly presenceLog = inject(PresenceLog);
  private readonly pushClient = inject(PushClient);
  private readonly shareSheet = inject(ShareSheet);
  private readonly store = inject(PreferencesStore);

  async logout(): Promise<void> {
    await this.busy.run(this.sendAttendanceAndDeregisterDevice());
    await this.shareSheet.deleteSharedFiles().catch(console.error);
    await this.auth.logout();
  }

  private async sendAttendanceAndDeregisterDevice(): Promise<void> {
    await Promise.race([
      this.presenceLog.sendStoredLogEntries(),
      new Promise((resolve) => setTimeout(resolve, ATTENDANCE_UPLOAD_TIMEOUT_MS)),
    ]);
    await this.deregisterDeviceFromPush();
  }

  /** If the server doesn't respond, the registration stays stored on the device. The next sign-in replaces it. */
  private async deregisterDeviceFromPush(): Promise<void> {
    await this.pushClient.unsubscribeFromPushNotifications().catch(console.error);
    const device = await this.store.get<DeviceRegistration>('deviceToken').catch(() => undefined);
    if (!device) return;
    const { token: deviceToken, uuid } = device;
    await firstValueFrom(
      this.api.withoutRefresh
        .send('DELETE', '/userdata/deleteUserDeviceId', null, { deviceToken, uuid })
        .pipe(timeout(DEVICE_DEREGISTRATION_TIMEOUT_MS)),
    );
    await this.store.remove('deviceToken');
    await this.store.remove('loggedUserMobile');
  }
}
