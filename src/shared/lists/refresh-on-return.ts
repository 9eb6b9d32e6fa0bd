import { ElementRef, inject } from '@angular/core';
import { fromEvent, skip } from 'rxjs';
import type { PagedList } from './paged-list';

/**
 * Refreshes the list when the user returns to its page. For lists that change when a record is opened, such as by
 * losing a mark for new rows.
 */
export function refreshOnReturn(list: Pick<PagedList<unknown>, 'refresh' | 'state'>): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // The first event comes when the page opens, while the list loads by itself.
  fromEvent(page, 'ionViewWillEnter')
    .pipe(skip(1))
    .subscribe(() => list.state() !== 'loading' && list.refresh());
}
