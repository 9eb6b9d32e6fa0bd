import { Component, input, type WritableResource } from '@angular/core';
import { LoadFailed } from './load-failed';
import { LoadingShape, type PlaceholderShape } from './loading-shape';

/** Displays a loading indicator or an error message for an Angular resource. */
@Component({
  selector: 'app-load-status',
  imports: [LoadFailed, LoadingShape],
  template: `
    @if (resource().isLoading()) {
      <app-loading-shape [shape]="shape()" />
    } @else if (resource().error()) {
      <app-load-failed [error]="resource().error()" (retry)="resource().reload()" />
    }
  `,
})
export class LoadStatus {
  readonly shape = input<PlaceholderShape>('rows');
  readonly resource = input.required<Pick<WritableResource<unknown>, 'isLoading' | 'error' | 'reload'>>();
}
