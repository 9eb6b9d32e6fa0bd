import { inject, type OutputEmitterRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, merge } from 'rxjs';
import { AppEvents } from '../../services/app-events';

/** What could not be loaded is asked for again when the network, or the user, is back. */
export function retryWhenBack(retry: OutputEmitterRef<void>): void {
  const events = inject(AppEvents);
  merge(events.on('hasInternetConnection').pipe(filter(Boolean)), events.on('doRefresh'))
    .pipe(takeUntilDestroyed())
    .subscribe(() => retry.emit());
}
