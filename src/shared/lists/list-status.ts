import { Component, input } from '@angular/core';
import { LoadFailed } from './load-failed';
import { LoadingShape, type PlaceholderShape } from './loading-shape';
import type { PagedList } from './paged-list';
import { RetryNote } from './retry-note';

export const getLoadErrorHeading = () => 'Não foi possível carregar';

/**
 * Displays a loading indicator or an error message for a list. If the list is empty, displays the elements inside this
 * component.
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
  /** Returns the heading of the error message if the list can't be loaded. */
  readonly toErrorHeading = input<(error: unknown) => string>(getLoadErrorHeading);
  readonly list = input.required<PagedList<unknown>>();
}
