import { Service } from '@angular/core';
import type { LoggedUserMobileTO } from '../records/records';
import { StoredSignal } from './stored-signal';

/**
 * The signed-in user's record. It is also stored on the device, so that the next start does not wait for the server.
 */
@Service()
export class Account {
  private readonly storedUser = new StoredSignal<LoggedUserMobileTO | undefined>(
    'loggedUserMobile',
    undefined,
  );

  readonly loggedUser = this.storedUser.value.asReadonly();

  getCachedLoggedUserMobile = () => this.storedUser.restoreFromDevice();
  storeLoggedUserMobile = (user: LoggedUserMobileTO) => this.storedUser.setAndStoreOnDevice(user);

  /** Called after the server has accepted a new profile photo. */
  updateStoredProfilePhoto(photoS3: string | undefined): void {
    const user = this.loggedUser();
    if (user) this.storedUser.setAndStoreOnDevice({ ...user, photoS3 });
  }
}
