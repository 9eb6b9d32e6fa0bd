import { computed, effect, type Signal, signal, untracked } from '@angular/core';

/**
 * The rows of a list, one more with every frame after the first few.
 * Heavy rows then never hold up the screen, however many come at once.
 */
export function gradually<Row>(rows: Signal<readonly Row[]>, atOnce = 3): Signal<readonly Row[]> {
  const shown = signal(atOnce);
  effect((onCleanup) => {
    const { length } = rows();
    if (shown() < length) {
      const frame = requestAnimationFrame(() => shown.update((count) => count + 1));
      onCleanup(() => cancelAnimationFrame(frame));
    } else {
      untracked(() => shown.set(Math.max(length, atOnce)));
    }
  });
  return computed(() => rows().slice(0, shown()));
}
