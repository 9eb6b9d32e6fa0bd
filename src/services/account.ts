import { Service } from '@angular/core';
import type { LoggedUserMobileTO } from '../records/records';
import { StoredSignal } from './stored-signal';

/** Who is signed in. */
@Service()
export class Account {
  private readonly kept = new StoredSignal<LoggedUserMobileTO | undefined>('loggedUserMobile', undefined);

  readonly loggedUser = this.kept.value.asReadonly();

  getCachedLoggedUserMobile = () => this.kept.restore();
  storeLoggedUserMobile = (user: LoggedUserMobileTO) => this.kept.set(user);

  /** The server has taken another photo of the user. */
  setPhoto(photoS3: string | undefined): void {
    const user = this.loggedUser();
    if (user) this.kept.set({ ...user, photoS3 });
  }
}
