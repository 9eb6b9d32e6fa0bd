import { inject, type OutputEmitterRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import { Network } from '../../platform/network';
import { AppEvents } from '../../services/app-events';

/** Call this function in the component's constructor. */
export function retryWhenOnlineOrUserReturns(retry: OutputEmitterRef<void>): void {
  merge(inject(Network).reconnected, inject(AppEvents).on('doRefresh'))
    .pipe(takeUntilDestroyed())
    .subscribe(() => retry.emit());
}
