import { Service } from '@angular/core';
import type { UserTO } from '../records/records';
import { Kept } from './kept';

/** Who has the app open at the moment. */
@Service()
export class Presence {
  private readonly kept = new Kept<readonly UserTO[]>('onlineUsers', []);

  readonly onlineUsers = this.kept.value.asReadonly();

  getOnlineUsers = () => this.kept.restore();
  storeOnlineUsers = (users: readonly UserTO[]) => this.kept.set(users);
}
