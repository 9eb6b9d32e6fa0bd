import { linkedSignal, type WritableSignal } from '@angular/core';
import type { PagedList } from '../../../shared/lists/paged-list';

/** What staff serve: the first of what the server offers, until they choose another. */
export const firstOf = <Row extends { id: number }>(list: PagedList<Row>): WritableSignal<Row | undefined> =>
  linkedSignal<readonly Row[], Row | undefined>({
    source: list.rows,
    computation: (rows, before) => rows.find(({ id }) => id === before?.value?.id) ?? rows.at(0),
  });
