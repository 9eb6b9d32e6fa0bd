import { Component, input } from '@angular/core';
import { LoadFailed } from './load-failed';
import { LoadingShape, type Shape } from './loading-shape';
import type { PagedList } from './paged-list';
import { RetryNote } from './retry-note';

export const notLoaded = () => 'Não foi possível carregar';

/**
 * Says how a list is, above or below its rows. Without rows: still loading, failed, or truly empty,
 * which the content then says. With rows: that they could not be renewed.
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
          <app-load-failed [heading]="failure()(list().error())" (retry)="list().reload()" />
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
  readonly shape = input<Shape>('rows');
  /** What is said when nothing could be loaded. */
  readonly failure = input<(error: unknown) => string>(notLoaded);
  readonly list = input.required<PagedList<unknown>>();
}
