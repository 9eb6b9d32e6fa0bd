import { effect, inject } from '@angular/core';
import type { WorkGroupTO } from '../../records/records';
import { AppEvents } from '../../services/app-events';
import { Api, path } from '../../services/server/api';
import { Detail } from '../../shared/detail/detail';

/**
 * Loads a work group. Each new version is sent to `WorkGroupDetail` with the event `loadedGroup`. `WorkGroupDetail`
 * displays the group's name, and enables all tabs if the user is a member.
 */
export class GroupRecord extends Detail<WorkGroupTO> {
  constructor(id: () => number, known?: () => WorkGroupTO) {
    const api = inject(Api);
    const events = inject(AppEvents);
    super({ id, initialRecord: known, load: (id) => api.get(path`/group/workGroup/${id}`) });
    effect(() => {
      const group = this.isGone() ? null : this.content();
      if (group !== undefined) events.publish('loadedGroup', { id: id(), group });
    });
  }
}
