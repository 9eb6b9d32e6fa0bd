import { Service, signal } from '@angular/core';

/** Passes with the minutes, so that what depends on the time is drawn again. */
@Service()
export class Clock {
  readonly minute = signal(0);

  constructor() {
    const tick = () => this.minute.update((minute) => minute + 1);
    setInterval(tick, 60_000);
    // Browsers hold up the timers of hidden pages.
    document.addEventListener('visibilitychange', tick);
  }
}
