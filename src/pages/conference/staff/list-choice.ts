import { computed, linkedSignal, type WritableSignal } from '@angular/core';
import type { PagedList } from '../../../shared/lists/paged-list';

/**
 * The row that staff have chosen in a list, such as a session. The first row is chosen automatically.
 *
 * Refreshing the list never changes the choice, even if the list no longer contains the row. To choose the first row
 * again, set `row` to undefined. Server calls should depend only on `id`, because each refresh replaces `row`.
 */
export class ListChoice<Row extends { id: number }> {
  readonly row: WritableSignal<Row | undefined>;
  readonly id = computed(() => this.row()?.id);

  constructor(list: PagedList<Row>) {
    this.row = linkedSignal<readonly Row[], Row | undefined>({
      source: list.rows,
      computation: (rows, previous) => {
        const chosen = previous?.value;
        return rows.find(({ id }) => id === chosen?.id) ?? chosen ?? rows.at(0);
      },
    });
  }
}
