import { inject, type OutputEmitterRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import { Network } from '../../platform/network';
import { AppEvents } from '../../services/app-events';

/** What could not be loaded is asked for again when the network, or the user, is back. */
export function retryWhenBack(retry: OutputEmitterRef<void>): void {
  merge(inject(Network).back, inject(AppEvents).on('doRefresh'))
    .pipe(takeUntilDestroyed())
    .subscribe(() => retry.emit());
}
