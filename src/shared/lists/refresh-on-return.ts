import { ElementRef, inject } from '@angular/core';
import { fromEvent, skip } from 'rxjs';
import type { PagedList } from './paged-list';

/** What the user does on other screens may change the list: it is asked for again when they come back. */
export function refreshOnReturn(list: Pick<PagedList<unknown>, 'refresh' | 'state'>): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // The first time it loads by itself.
  fromEvent(page, 'ionViewWillEnter')
    .pipe(skip(1))
    .subscribe(() => list.state() !== 'loading' && list.refresh());
}
