import { effect, inject, type Signal, signal, untracked } from '@angular/core';
import type { Observable } from 'rxjs';
import { AppEvents } from '../../services/app-events';
import { whileOnShow } from '../while-on-show';

/**
 * How many requests wait, counted again whenever one is sent, taken back or decided; the number stays where that fails.
 * Call it where the screen is set up.
 */
export function liveCount(load: () => Observable<number> | undefined): Signal<number | undefined> {
  const count = signal<number | undefined>(undefined);
  const changes = signal(0);
  const countAgain = () => changes.update((number) => number + 1);
  inject(AppEvents).follow('updateCount', countAgain);
  whileOnShow(countAgain);
  effect((onCleanup) => {
    changes();
    const answer = load();
    const running = untracked(() =>
      answer?.subscribe({
        next: (number) => typeof number === 'number' && count.set(number),
        error: console.error,
      }),
    );
    onCleanup(() => running?.unsubscribe());
  });
  return count.asReadonly();
}
