import { effect, inject } from '@angular/core';
import type { WorkGroupTO } from '../../records/records';
import { Api, path } from '../../services/api';
import { AppEvents } from '../../services/app-events';
import { Detail } from '../../shared/detail/detail';

/**
 * A work group's record for one of the group's screens. The screen with the group's tabs follows it: it displays the name,
 * and only members can open all tabs.
 */
export class GroupRecord extends Detail<WorkGroupTO> {
  constructor(id: () => number, known?: () => WorkGroupTO) {
    const api = inject(Api);
    const events = inject(AppEvents);
    super({ id, known, load: (id) => api.get(path`/group/workGroup/${id}`) });
    effect(() => {
      const group = this.isGone() ? null : this.content();
      if (group !== undefined) events.publish('loadedGroup', { id: id(), group });
    });
  }
}
