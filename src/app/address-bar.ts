import { inject, Service } from '@angular/core';
import { concatMap, filter, fromEvent, map, merge, of, Subject } from 'rxjs';
import { Navigation, type OpenScreens } from '../navigation/navigation';
import { type PageName, pageNameOfSegment, podOf, segmentOf } from '../navigation/page-registry';
import { Device } from '../platform/device';

interface BackButtonDetail {
  register(priority: number, handler: () => void): void;
}

/** The framework closes whole dialogs at 100, with all the screens in them. */
const ABOVE_OVERLAYS = 101;

interface Entry {
  /** How many steps back lie behind this entry. */
  step: number;
  /** The pod that the screen was reached from. */
  root?: PageName;
}

const entry = () => history.state as Partial<Entry> | null;

/** Keeps the browser's address and the Back buttons of browser and phone in step with the screens. */
@Service()
export class AddressBar {
  private readonly navigation = inject(Navigation);
  private readonly device = inject(Device);
  /** Steps that the browser remembers from before a reload. */
  private base = entry()?.step ?? 0;
  /** The step of the browser's entry, also while the screens are still catching up with it. */
  private at = this.base;
  private ownMoves = 0;
  /** Steps of the user's that the screens have yet to take; the address would be that of none of them. */
  private asked = 0;
  /** What stood at each step, for the browser's Forward. */
  private readonly screens = new Map<number, OpenScreens | undefined>();
  private readonly restarts = new Subject<void>();

  /** Where the user was before a reload: the pod of the address and the one that it was reached from. */
  readonly start: readonly (string | undefined)[] = [
    pageNameOfSegment(location.pathname.split('/').at(-1) ?? ''),
    entry()?.root,
  ].map((name) => name && podOf(name));

  /** A link in rich text that was opened in a window of its own. */
  readonly link = location.hash;

  /** Loads the app anew, at its beginning and with no way back to what was open. */
  restart(): void {
    this.restarts.next();
  }

  watch(): void {
    const back = fromEvent<PopStateEvent>(window, 'popstate').pipe(
      map(({ state }) => this.pass((state as Partial<Entry> | null)?.step ?? 0)),
      filter(() => this.ownMoves === 0 || --this.ownMoves < 0),
      map((steps) => {
        const to = this.at;
        this.asked++;
        return () => this.follow(steps, to);
      }),
    );
    const change = merge(
      this.navigation.changes,
      // These open by themselves: cameras, choices and the menu.
      ...['Modal', 'Popover', 'ActionSheet'].flatMap((overlay) => [
        fromEvent(document, `ion${overlay}DidPresent`),
        fromEvent(document, `ion${overlay}DidDismiss`),
      ]),
      fromEvent(document, 'ionWillOpen'),
      fromEvent(document, 'ionDidClose'),
    ).pipe(map(() => () => this.write()));
    const button = fromEvent<CustomEvent<BackButtonDetail>>(document, 'ionBackButton');
    button.subscribe(({ detail }) =>
      detail.register(ABOVE_OVERLAYS, () => void this.pressed().catch(console.error)),
    );
    merge(
      of(() => this.begin()),
      back,
      change,
      // What is closing meanwhile takes its own step back first.
      this.restarts.pipe(map(() => () => this.beginAnew())),
    )
      .pipe(concatMap((step) => step().catch(console.error)))
      .subscribe();
  }

  /** The back button of an Android phone; on the first screen it leaves the app. */
  private async pressed(): Promise<void> {
    if (document.fullscreenElement) await document.exitFullscreen();
    else if (!(await this.navigation.back())) await this.device.minimize();
  }

  private async write(): Promise<void> {
    const { top, root: pod } = await this.navigation.address();
    if (!top) return;
    const root = pod?.name;
    const step = this.base + (await this.navigation.depth());
    if (this.asked) return;
    let shown = entry()?.step ?? this.base;
    if (step < shown) await this.move(step - shown);
    const address = document.baseURI + segmentOf(top.name) + location.search;
    for (; shown < step; shown++) history.pushState({ step: shown + 1, root }, '', address);
    // It costs time, which the first screen needs.
    if (location.href !== address || entry()?.step !== step || entry()?.root !== root)
      history.replaceState({ step, root } satisfies Entry, '', address);
    this.at = step;
    this.screens.set(step, await this.navigation.reopenable());
  }

  /** How far the browser has gone back. */
  private pass(step: number): number {
    const steps = this.at - step;
    this.at = step;
    return steps;
  }

  /** The user pressed Back, or Forward, which opens no dialog again. */
  private async follow(steps: number, to: number): Promise<void> {
    this.asked--;
    for (; steps < 0; steps++) {
      const screens = this.screens.get(to + steps + 1);
      if (!screens || !(await this.navigation.returnTo(screens))) return this.move(steps);
    }
    while (steps > 0 && (await this.navigation.back())) steps--;
    // Below the first screen there is only what the browser remembers; a dialog that stays keeps its step.
    this.base = Math.min(this.base, this.at);
    await this.write();
  }

  /** After a reload the screens begin anew, and so does the way back. */
  private async begin(): Promise<void> {
    if (this.base > 0) await this.move(-this.base);
    this.base = this.at = entry()?.step ?? 0;
  }

  private async beginAnew(): Promise<void> {
    const steps = entry()?.step ?? 0;
    if (steps > 0) await this.move(-steps);
    history.replaceState(null, '', document.baseURI + location.search);
    location.reload();
    // Another step through the history would stop that.
    return new Promise(() => undefined);
  }

  /** The browser forgets old steps, and says nothing where there are none. */
  private move(steps: number): Promise<void> {
    this.ownMoves++;
    return new Promise((resolve) => {
      const arrived = () => {
        clearTimeout(patience);
        resolve();
      };
      const patience = setTimeout(() => {
        this.ownMoves--;
        removeEventListener('popstate', arrived);
        resolve();
      }, 1_000);
      addEventListener('popstate', arrived, { once: true });
      history.go(steps);
    });
  }
}
