import { computed, Service, signal } from '@angular/core';
import type { UserTO } from '../records/records';

/** The users who have the app open right now. */
@Service()
export class Presence {
  readonly onlineUsers = signal<readonly UserTO[]>([]);
  readonly onlineUserIds = computed(() => new Set(this.onlineUsers().map(({ id }) => id)));
}
