import { inject, Service } from '@angular/core';
import { concatMap, filter, fromEvent, map, merge, of, Subject } from 'rxjs';
import { Navigation, type OpenScreens } from '../navigation/navigation';
import { type PageName, pageNameOfSegment, podOf, segmentOf } from '../navigation/page-registry';
import { Device } from '../platform/device';

interface BackButtonDetail {
  register(priority: number, handler: () => void): void;
}

/**
 * Ionic's own back-button handler has priority 100 and closes a whole dialog with all its pages. Ours must run first.
 */
const ABOVE_OVERLAYS = 101;

interface Entry {
  /** The number of steps back behind this entry. */
  step: number;
  /** The app's root page. After a reload, its pod opens if the address names a page that can't be the first one. */
  root?: PageName;
}

const entry = () => history.state as Partial<Entry> | null;

/**
 * Gives the browser history one entry for each step back in the app, so that the Back and Forward buttons of browser
 * and phone move through the app's pages.
 *
 * Changes come from two sides:
 * - The app opens or closes pages. Then `write` adds history entries, or goes back in the history.
 * - The user presses Back or Forward, and the browser has already moved. Then `follow` closes or opens pages.
 *
 * Both run in one queue, one after the other. Two counters keep them apart: `ownMoves` counts the history moves that
 * the app has caused and whose `popstate` event must be ignored. `asked` counts presses of Back and Forward that wait
 * in the queue. Until that is 0, `write` does nothing, because the open pages don't match the browser's entry yet.
 */
@Service()
export class AddressBar {
  private readonly navigation = inject(Navigation);
  private readonly device = inject(Device);
  /** The `step` of the root page's entry. It is above 0 only if entries from before a reload remain behind it. */
  private base = entry()?.step ?? 0;
  /**
   * The `step` of the browser's current entry. The open pages may still be those of another one, until `follow` has
   * run.
   */
  private at = this.base;
  private ownMoves = 0;
  /** Presses of Back and Forward that the pages have yet to follow. */
  private asked = 0;
  /** The pages that were open at each step. Forward opens them again. */
  private readonly screens = new Map<number, OpenScreens | undefined>();
  private readonly restarts = new Subject<void>();

  /** The pods to open first after a reload: that of the page in the address, then that of the root page below it. */
  readonly start: readonly (string | undefined)[] = [
    pageNameOfSegment(location.pathname.split('/').at(-1) ?? ''),
    entry()?.root,
  ].map((name) => name && podOf(name));

  /** The fragment of the address, if a link in rich text was opened in a new window. */
  readonly link = location.hash;

  /** Reloads the app at its first page. Back can't return to the pages that were open. */
  restart(): void {
    this.restarts.next();
  }

  watch(): void {
    const userMoves = fromEvent<PopStateEvent>(window, 'popstate').pipe(
      map(({ state }) => this.pass((state as Partial<Entry> | null)?.step ?? 0)),
      filter(() => this.ownMoves === 0 || --this.ownMoves < 0),
      map((steps) => {
        const targetStep = this.at;
        this.asked++;
        return () => this.follow(steps, targetStep);
      }),
    );
    const pageChanges = merge(
      this.navigation.changes,
      // Cameras, action sheets, some popovers and the menu open without `Navigation`.
      ...['Modal', 'Popover', 'ActionSheet'].flatMap((overlay) => [
        fromEvent(document, `ion${overlay}DidPresent`),
        fromEvent(document, `ion${overlay}DidDismiss`),
      ]),
      fromEvent(document, 'ionWillOpen'),
      fromEvent(document, 'ionDidClose'),
    ).pipe(map(() => () => this.write()));
    const backButtonPresses = fromEvent<CustomEvent<BackButtonDetail>>(document, 'ionBackButton');
    backButtonPresses.subscribe(({ detail }) =>
      detail.register(ABOVE_OVERLAYS, () => void this.pressed().catch(console.error)),
    );
    merge(
      of(() => this.begin()),
      userMoves,
      pageChanges,
      // A reload waits in the same queue, so that dialogs that are closing can remove their history entries first.
      this.restarts.pipe(map(() => () => this.beginAnew())),
    )
      .pipe(concatMap((step) => step().catch(console.error)))
      .subscribe();
  }

  /** Handles the back button of Android phones. If there is no step back, it minimizes the app. */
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
    let historyStep = entry()?.step ?? this.base;
    if (step < historyStep) await this.move(step - historyStep);
    const address = document.baseURI + segmentOf(top.name) + location.search;
    for (; historyStep < step; historyStep++) history.pushState({ step: historyStep + 1, root }, '', address);
    // `replaceState` is slow and would delay the first page, so it is called only after a change.
    if (location.href !== address || entry()?.step !== step || entry()?.root !== root)
      history.replaceState({ step, root } satisfies Entry, '', address);
    this.at = step;
    this.screens.set(step, await this.navigation.reopenable());
  }

  /** Returns how many steps the browser has gone back. The number is negative for Forward. */
  private pass(step: number): number {
    const steps = this.at - step;
    this.at = step;
    return steps;
  }

  /** Closes or opens pages after the user has pressed Back or Forward. Forward does not open dialogs again. */
  private async follow(steps: number, targetStep: number): Promise<void> {
    this.asked--;
    for (; steps < 0; steps++) {
      const pages = this.screens.get(targetStep + steps + 1);
      if (!pages || !(await this.navigation.returnTo(pages))) return this.move(steps);
    }
    while (steps > 0 && (await this.navigation.back())) steps--;
    // After a step back to an entry from before a reload, the base is lower. If a dialog refused to close, `write`
    // restores its entry.
    this.base = Math.min(this.base, this.at);
    await this.write();
  }

  /** After a reload only the first page is open, so the app leaves the history entries of the former pages. */
  private async begin(): Promise<void> {
    if (this.base > 0) await this.move(-this.base);
    this.base = this.at = entry()?.step ?? 0;
  }

  private async beginAnew(): Promise<void> {
    const steps = entry()?.step ?? 0;
    if (steps > 0) await this.move(-steps);
    history.replaceState(null, '', document.baseURI + location.search);
    location.reload();
    // Never resolves: another move through the history would cancel the reload.
    return new Promise(() => undefined);
  }

  /**
   * Moves in the browser history, and waits for the event that reports the move. There is none if the browser has
   * deleted the entry, so the wait ends after a second.
   */
  private move(steps: number): Promise<void> {
    this.ownMoves++;
    return new Promise((resolve) => {
      const finish = () => {
        clearTimeout(timer);
        resolve();
      };
      const timer = setTimeout(() => {
        this.ownMoves--;
        removeEventListener('popstate', finish);
        resolve();
      }, 1_000);
      addEventListener('popstate', finish, { once: true });
      history.go(steps);
    });
  }
}
