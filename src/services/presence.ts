import { computed, Service, signal } from '@angular/core';
import type { UserTO } from '../records/records';

/** Who has the app open at the moment. */
@Service()
export class Presence {
  readonly onlineUsers = signal<readonly UserTO[]>([]);
  readonly onlineIds = computed(() => new Set(this.onlineUsers().map(({ id }) => id)));
}
