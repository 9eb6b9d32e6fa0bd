import { effect, type Signal, signal, untracked } from '@angular/core';
import type { Observable } from 'rxjs';
import { whileVisible } from '../refresh-triggers';

/**
 * The number of pending requests. It is loaded again when the server has caught up with a change, and stays if that fails.
 * Call it where the screen is set up.
 */
export function liveCount(load: () => Observable<number> | undefined): Signal<number | undefined> {
  const count = signal<number | undefined>(undefined);
  const changes = signal(0);
  const countAgain = () => changes.update((number) => number + 1);
  whileVisible(countAgain);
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
