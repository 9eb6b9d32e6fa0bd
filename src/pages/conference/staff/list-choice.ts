import { computed, linkedSignal, type WritableSignal } from '@angular/core';
import type { PagedList } from '../../../shared/lists/paged-list';

/**
 * The row of a list that staff work on: the first one until they choose another.
 *
 * A refresh of the list updates the chosen row but never changes the choice, even if the list no longer has the row.
 * Requests for the choice read only its `id`, so that an updated row, such as one with a new photo address, reloads
 * nothing. Set `row` to `undefined` when the list is about to load other rows. The choice then starts again at the first.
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
