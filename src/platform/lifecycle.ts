import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { filter, fromEvent, interval, map, Observable, pairwise } from 'rxjs';
import { PLATFORM } from './platform';

type Change = 'pause' | 'resume';

const phoneChanges = () =>
  new Observable<Change>((changes) => {
    const registrations = import('@capacitor/app').then(({ App }) =>
      Promise.all([
        App.addListener('pause', () => changes.next('pause')),
        App.addListener('resume', () => changes.next('resume')),
      ]),
    );
    return () =>
      void registrations.then((listeners) => listeners.forEach((listener) => void listener.remove()));
  });

const tabChanges = () =>
  fromEvent(document, 'visibilitychange').pipe(map((): Change => (document.hidden ? 'pause' : 'resume')));

/** Browsers run the timers of a hidden tab at least once a minute. A longer gap means that the computer was asleep. */
const SLEEP = 90_000;

/** On desktop, a hidden window still counts as in use. Only the computer's sleep interrupts it. */
const wakings = () =>
  interval(10_000).pipe(
    map(() => Date.now()),
    pairwise(),
    filter(([before, now]) => now - before > SLEEP),
    map((): Change => 'resume'),
  );

/** Emits when the app goes to the background and when it returns. */
@Service()
export class Lifecycle {
  private readonly isDesktop = inject(PLATFORM) === 'core';

  readonly changes: Observable<Change> = Capacitor.isNativePlatform()
    ? phoneChanges()
    : this.isDesktop
      ? wakings()
      : tabChanges();
}
