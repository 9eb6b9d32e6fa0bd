import { Component, input, type WritableResource } from '@angular/core';
import { LoadFailed } from './load-failed';
import { LoadingSpinner } from './loading-spinner';

/** Stands in place of what is still loading or could not be loaded. */
@Component({
  selector: 'app-load-status',
  imports: [LoadFailed, LoadingSpinner],
  template: `
    @if (of().isLoading()) {
      <app-loading-spinner />
    } @else if (of().error()) {
      <app-load-failed (retry)="of().reload()" />
    }
  `,
})
export class LoadStatus {
  readonly of = input.required<Pick<WritableResource<unknown>, 'isLoading' | 'error' | 'reload'>>();
}
