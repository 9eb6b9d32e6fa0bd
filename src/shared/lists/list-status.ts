import { Component, input } from '@angular/core';
import { LoadFailed } from './load-failed';
import { LoadingShape, type PlaceholderShape } from './loading-shape';
import type { PagedList } from './paged-list';
import { RetryNote } from './retry-note';

export const getLoadErrorHeading = () => 'Não foi possível carregar';

/**
 * Displays the state of a list without rows: loading, failed, or the projected content if it is empty. If a list with
 * rows can't be refreshed, a note offers to try again.
 */
@Component({
  selector: 'app-list-status',
  imports: [LoadFailed, LoadingShape, RetryNote],
  template: `
    @if (list().rows().length) {
      @if (list().state() === 'failed') {
        <app-retry-note phrase="Não foi possível atualizar" (retry)="list().reload()" />
      }
    } @else {
      @switch (list().state()) {
        @case ('loading') {
          <app-loading-shape [shape]="shape()" />
        }
        @case ('failed') {
          <app-load-failed [heading]="toErrorHeading()(list().error())" (retry)="list().reload()" />
        }
        @case ('loaded') {
          <ng-content />
        }
      }
    }
  `,
  host: {
    role: 'status',
    '[class.noted]': "list().rows().length > 0 && list().state() === 'failed'",
  },
})
export class ListStatus {
  readonly shape = input<PlaceholderShape>('rows');
  /** Returns the heading if the list could not be loaded. */
  readonly toErrorHeading = input<(error: unknown) => string>(getLoadErrorHeading);
  readonly list = input.required<PagedList<unknown>>();
}
