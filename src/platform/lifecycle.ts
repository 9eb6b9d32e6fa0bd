import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { filter, fromEvent, interval, map, Observable, pairwise } from 'rxjs';
import { PLATFORM } from './platform';

/**
 * Emits when the user returns from another website in the same tab. The browser then restores the page as it was. In
 * Safari, the page has lost its running requests and its locks.
 */
export const pageRestored = fromEvent<PageTransitionEvent>(window, 'pageshow').pipe(
  filter(({ persisted }) => persisted),
);

type LifecycleChange = 'pause' | 'resume';

const watchPhoneAppPauseAndResume = () =>
  new Observable<LifecycleChange>((changes) => {
    const registrations = import('@capacitor/app').then(({ App }) =>
      Promise.all([
        App.addListener('pause', () => changes.next('pause')),
        App.addListener('resume', () => changes.next('resume')),
      ]),
    );
    return () =>
      void registrations.then((listeners) => listeners.forEach((listener) => void listener.remove()));
  });

const watchTabVisibility = () =>
  fromEvent(document, 'visibilitychange').pipe(
    map((): LifecycleChange => (document.hidden ? 'pause' : 'resume')),
  );

/** Browsers run the timers of a hidden tab at least once a minute. A longer gap means that the computer was asleep. */
const MIN_COMPUTER_SLEEP_MS = 90_000;

/**
 * On desktop, the app also runs in a hidden window, so it is never reported as paused. It is only reported as resumed,
 * when the computer wakes up from sleep.
 */
const watchComputerWakeUp = () =>
  interval(10_000).pipe(
    map(() => Date.now()),
    pairwise(),
    filter(([before, now]) => now - before > MIN_COMPUTER_SLEEP_MS),
    map((): LifecycleChange => 'resume'),
  );

/** Emits when the app goes to the background and when it returns. */
@Service()
export class Lifecycle {
  private readonly isDesktop = inject(PLATFORM) === 'core';

  readonly pausedOrResumed: Observable<LifecycleChange> = Capacitor.isNativePlatform()
    ? watchPhoneAppPauseAndResume()
    : this.isDesktop
      ? watchComputerWakeUp()
      : watchTabVisibility();
}
