import { Service } from '@angular/core';
import type { LoggedUserMobileTO } from '../records/records';
import { StoredSignal } from './stored-signal';

/**
 * The signed-in user's record. It is also stored on the device, so that the next start does not wait for the server.
 */
@Service()
export class Account {
  private readonly kept = new StoredSignal<LoggedUserMobileTO | undefined>('loggedUserMobile', undefined);

  readonly loggedUser = this.kept.value.asReadonly();

  getCachedLoggedUserMobile = () => this.kept.restore();
  storeLoggedUserMobile = (user: LoggedUserMobileTO) => this.kept.set(user);

  /** Called after the server has accepted a new profile photo. */
  setPhoto(photoS3: string | undefined): void {
    const user = this.loggedUser();
    if (user) this.kept.set({ ...user, photoS3 });
  }
}
