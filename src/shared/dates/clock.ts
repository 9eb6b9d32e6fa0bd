import { computed, Service, signal } from '@angular/core';
import { getToday } from '../../records/day';

/** Signals that change with the time, so that texts such as "há 5 minutos" stay correct. */
@Service()
export class Clock {
  readonly minutesSinceAppStart = signal(0);
  /** The device's calendar day as "YYYY-MM-DD". */
  readonly currentDay = computed(() => {
    this.minutesSinceAppStart();
    return getToday();
  });

  constructor() {
    const tick = () => this.minutesSinceAppStart.update((minute) => minute + 1);
    setInterval(tick, 60_000);
    // Browsers slow down the timers of hidden pages, so the time is updated when the page becomes visible.
    document.addEventListener('visibilitychange', tick);
  }
}
