import { effect, inject, type Signal, signal, untracked } from '@angular/core';
import type { Observable } from 'rxjs';
import { AppEvents } from '../../services/app-events';
import { onRefresh, repeatWhilePageIsVisible } from '../refresh-triggers';

/**
 * Loads the number of requests that wait for a manager's decision, and keeps it up to date. Call this function in the
 * page's constructor.
 *
 * If the number is still the same right after a change, the server may have returned old data. The number is then
 * loaded again a few seconds later.
 */
export function watchUndecidedRequestCount(
  loadCount: () => Observable<number> | undefined,
): Signal<number | undefined> {
  const count = signal<number | undefined>(undefined);
  const reloads = signal(0);
  const reload = () => reloads.update((number) => number + 1);
  let countBeforeChange: number | undefined;
  onRefresh(() => {
    countBeforeChange = count();
    reload();
  }, inject(AppEvents).serverDataChanged);
  repeatWhilePageIsVisible(() => {
    const isCurrent = countBeforeChange !== undefined && count() !== countBeforeChange;
    countBeforeChange = undefined;
    if (!isCurrent) reload();
  });
  effect((onCleanup) => {
    reloads();
    const response = loadCount();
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
