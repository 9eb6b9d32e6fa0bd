import { Component, input } from '@angular/core';
import { LoadFailed } from './load-failed';
import { LoadingSpinner } from './loading-spinner';
import type { PagedList } from './paged-list';

/** Stands in place of a list without rows: still loading, failed, or truly empty, which the content then says. */
@Component({
  selector: 'app-list-status',
  imports: [LoadFailed, LoadingSpinner],
  template: `
    @if (!list().rows().length) {
      @switch (list().state()) {
        @case ('loading') {
          <app-loading-spinner />
        }
        @case ('failed') {
          <app-load-failed (retry)="list().reload()" />
        }
        @case ('loaded') {
          <ng-content />
        }
      }
    }
  `,
})
export class ListStatus {
  readonly list = input.required<PagedList<unknown>>();
}
