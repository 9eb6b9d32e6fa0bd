import { computed, Service } from '@angular/core';
import type { UserTO } from '../records/records';
import { Kept } from './kept';

/** In a large company somebody comes or goes at every moment. */
const STORE_PAUSE = 60_000;

/** What rows show of somebody. */
const shown = ({ id, name, firstName, lastName, photoS3 }: UserTO): UserTO => ({
  id,
  name,
  firstName,
  lastName,
  photoS3,
});

/** Who has the app open at the moment. */
@Service()
export class Presence {
  private readonly kept = new Kept<readonly UserTO[]>('onlineUsers', []);
  private keptAt = -Infinity;

  readonly onlineUsers = this.kept.value.asReadonly();
  readonly onlineIds = computed(() => new Set(this.onlineUsers().map(({ id }) => id)));

  getOnlineUsers = () => this.kept.restore();

  storeOnlineUsers(users: readonly UserTO[]): void {
    this.kept.value.set(users);
    if (performance.now() - this.keptAt < STORE_PAUSE) return;
    this.keptAt = performance.now();
    this.kept.keep(users.map(shown));
  }
}
