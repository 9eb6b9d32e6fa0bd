import { effect, inject, type Signal, signal, untracked } from '@angular/core';
import type { Observable } from 'rxjs';
import { AppEvents } from '../../services/app-events';
import { onRefresh, repeatWhileVisible } from '../refresh-triggers';

/**
 * The number of pending requests, which stays if loading it fails. Call it where the page is set up.
 *
 * After a change the number is loaded at once. If it is still the same, the server may have returned stale data, and the number
 * is loaded again when the server has caught up.
 */
export function createPendingCount(load: () => Observable<number> | undefined): Signal<number | undefined> {
  const count = signal<number | undefined>(undefined);
  const reloads = signal(0);
  const reload = () => reloads.update((number) => number + 1);
  let countBeforeChange: number | undefined;
  onRefresh(() => {
    countBeforeChange = count();
    reload();
  }, inject(AppEvents).changesSent);
  repeatWhileVisible(() => {
    const isCurrent = countBeforeChange !== undefined && count() !== countBeforeChange;
    countBeforeChange = undefined;
    if (!isCurrent) reload();
  });
  effect((onCleanup) => {
    reloads();
    const response = load();
    const loading = untracked(() =>
      response?.subscribe({
        next: (number) => typeof number === 'number' && count.set(number),
        error: console.error,
      }),
    );
    onCleanup(() => loading?.unsubscribe());
  });
  return count.asReadonly();
}
