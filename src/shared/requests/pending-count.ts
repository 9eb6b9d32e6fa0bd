import { linkedSignal, type Signal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import type { Observable } from 'rxjs';
import { onRefresh, repeatWhilePageIsVisible } from '../refresh-triggers';

/**
 * Loads the number of requests that wait for a manager's decision, and keeps it up to date. Call this function in the
 * page's constructor.
 */
export function watchUndecidedRequestCount(
  loadCount: () => Observable<number> | undefined,
): Signal<number | undefined> {
  const reloadCount = signal(0);
  const response = rxResource({
    params: () => {
      reloadCount();
      return loadCount();
    },
    stream: ({ params: request }) => request,
  });
  // `response.reload` would do nothing while a request is running, although its response may lack the latest decision.
  const reload = () => reloadCount.update((count) => count + 1);
  onRefresh(reload);
  repeatWhilePageIsVisible(reload);
  // If loading fails, the previous number stays visible.
  return linkedSignal<number | undefined, number | undefined>({
    source: () => (response.hasValue() ? response.value() : undefined),
    computation: (count, previous) => count ?? previous?.value,
  });
}
