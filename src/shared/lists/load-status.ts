import { Component, input, type WritableResource } from '@angular/core';
import { LoadFailed } from './load-failed';
import { LoadingShape, type Shape } from './loading-shape';

/** Displays the loading state or the error of a resource. */
@Component({
  selector: 'app-load-status',
  imports: [LoadFailed, LoadingShape],
  template: `
    @if (of().isLoading()) {
      <app-loading-shape [shape]="shape()" />
    } @else if (of().error()) {
      <app-load-failed [error]="of().error()" (retry)="of().reload()" />
    }
  `,
})
export class LoadStatus {
  readonly shape = input<Shape>('rows');
  readonly of = input.required<Pick<WritableResource<unknown>, 'isLoading' | 'error' | 'reload'>>();
}
