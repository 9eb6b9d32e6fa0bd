import { ElementRef, inject } from '@angular/core';
import { fromEvent, skip } from 'rxjs';
import type { PagedList } from './paged-list';

/**
 * Refreshes the list when the user returns to its page. For lists that mark new rows until the user has opened them.
 */
export function refreshListWhenUserReturns(list: Pick<PagedList<unknown>, 'refresh' | 'state'>): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // The first event comes when the page opens. The list is loading at that moment, so this event is skipped.
  fromEvent(page, 'ionViewWillEnter')
    .pipe(skip(1))
    .subscribe(() => list.state() !== 'loading' && list.refresh());
}
