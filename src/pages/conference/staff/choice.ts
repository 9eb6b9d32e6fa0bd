import { linkedSignal, type WritableSignal } from '@angular/core';
import type { PagedList } from '../../../shared/lists/paged-list';

/**
 * The row that staff work on: the first one of a list until they choose another.
 *
 * A refreshed list never changes the choice, even if it no longer has the row: what is loaded for the choice stays too.
 * Set it to `undefined` when the list is about to load other rows. The choice then starts again at the first one.
 */
export const firstOf = <Row>(list: PagedList<Row>): WritableSignal<Row | undefined> =>
  linkedSignal<readonly Row[], Row | undefined>({
    source: list.rows,
    computation: (rows, before) => before?.value ?? rows.at(0),
  });
