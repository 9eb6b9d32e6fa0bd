import { inject, Service } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';
import { PushClient } from '../platform/push';
import { ShareSheet } from '../platform/share';
import { NativeStore } from '../platform/store';
import { Api } from '../services/api';
import { AuthService } from '../services/auth';
import { Busy } from '../services/busy';
import { PresenceLog } from '../services/presence-log';

/** Where the push service reaches this device. */
export interface DeviceRegistration {
  token: string;
  uuid: string;
}

/** Long enough for a slow network, short enough for a user who wants to leave. */
const DEREGISTRATION_TIMEOUT = 10_000;
const LAST_CHANCE = 5_000;

/** Ends the session; the shell follows the state that this publishes. */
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
    // What does not arrive in time waits for the user's return.
    await Promise.race([this.presence.send(), new Promise((over) => setTimeout(over, LAST_CHANCE))]);
    await this.deregister();
  }

  /** Stops notices to this device. Without an answer the registration stays, to be replaced at the next sign-in. */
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
