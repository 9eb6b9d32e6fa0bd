import { computed, Service, signal } from '@angular/core';
import { today } from '../../records/day';

/** Passes with the minutes, so that what depends on the time is drawn again. */
@Service()
export class Clock {
  readonly minute = signal(0);
  /** This device's calendar day, "YYYY-MM-DD". */
  readonly day = computed(() => {
    this.minute();
    return today();
  });

  constructor() {
    const tick = () => this.minute.update((minute) => minute + 1);
    setInterval(tick, 60_000);
    // Browsers hold up the timers of hidden pages.
    document.addEventListener('visibilitychange', tick);
  }
}
