import { inject, Service } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { PushClient } from '../platform/push';
import { ShareSheet } from '../platform/share';
import { NativeStore } from '../platform/store';
import { Api } from '../services/api';
import { AuthService } from '../services/auth';
import { Busy } from '../services/busy';
import { PresenceLog } from '../services/presence-log';

/** Identifies this device for push notifications. */
export interface DeviceRegistration {
  token: string;
  uuid: string;
}

/** Signing out waits no longer than these times, so that it also works without a network. */
const DEREGISTRATION_TIMEOUT = 10_000;
const LAST_CHANCE = 5_000;

/**
 * Ends the session of this device, in this order:
 * 1. The attendance records of events are sent. Those that can't be sent stay stored until the user's next sign-in.
 * 2. The device is deregistered from push notifications.
 * 3. Files that the user has shared are deleted from the device.
 * 4. `AuthService` deletes the session's token and publishes the end of the session. `Session` then reloads the app.
 *
 * A step that fails does not keep the user from signing out.
 */
@Service()
export class SignOut {
  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly busy = inject(Busy);
  private readonly presence = inject(PresenceLog);
  private readonly push = inject(PushClient);
  private readonly sheet = inject(ShareSheet);
  private readonly store = inject(NativeStore);

  async logout(): Promise<void> {
    await this.busy.run(this.finish());
    await this.sheet.clear().catch(console.error);
    await this.auth.logout();
  }

  private async finish(): Promise<void> {
    await Promise.race([this.presence.send(), new Promise((resolve) => setTimeout(resolve, LAST_CHANCE))]);
    await this.deregister();
  }

  /** If the server doesn't respond, the registration stays stored on the device. The next sign-in replaces it. */
  private async deregister(): Promise<void> {
    await this.push.unsubscribe().catch(console.error);
    const device = await this.store.get<DeviceRegistration>('deviceToken').catch(() => undefined);
    if (!device) return;
    const { token: deviceToken, uuid } = device;
    await firstValueFrom(
      this.api.withoutRefresh
        .send('DELETE', '/userdata/deleteUserDeviceId', null, { deviceToken, uuid })
        .pipe(timeout(DEREGISTRATION_TIMEOUT)),
    );
    await this.store.remove('deviceToken');
    await this.store.remove('loggedUserMobile');
  }
}
