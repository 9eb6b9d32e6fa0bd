import { inject, Service } from '@angular/core';
import { concatMap, filter, fromEvent, map, merge, of, Subject } from 'rxjs';
import { Navigation, type OpenPages } from '../navigation/navigation';
import { findPageBySegment, getPodOfPage, type PageName, segmentOf } from '../navigation/page-registry';
import { Device } from '../platform/device';

interface BackButtonEventDetail {
  register(priority: number, handler: () => void): void;
}

/**
 * Ionic's own back-button handler has priority 100 and closes a whole dialog with all its pages. Ours must run first.
 */
const BACK_BUTTON_PRIORITY = 101;

interface HistoryEntry {
  /** The number of steps back behind this entry. */
  step: number;
  /** The app's root page. After a reload, its pod opens if the address names a page that can't be the first one. */
  root?: PageName;
}

const getHistoryEntry = () => history.state as Partial<HistoryEntry> | null;

/**
 * Gives the browser history one entry for each step back in the app, so that the Back and Forward buttons of browser
 * and phone move through the app's pages.
 *
 * Changes come from two sides:
 * - The app opens or closes pages. Then `write` adds history entries, or goes back in the history.
 * - The user presses Back or Forward, and the browser has already moved. Then `follow` closes or opens pages.
 *
 * Both run in one queue, one after the other. Two counters keep them apart: `pendingOwnMoves` counts the history moves that
 * the app has caused and whose `popstate` event must be ignored. `asked` counts presses of Back and Forward that wait
 * in the queue. Until that is 0, `write` does nothing, because the open pages don't match the browser's entry yet.
 */
@Service()
export class BrowserHistory {
  private readonly navigation = inject(Navigation);
  private readonly device = inject(Device);
  /** The `step` of the root page's entry. It is above 0 only if entries from before a reload remain behind it. */
  private rootStep = getHistoryEntry()?.step ?? 0;
  /**
   * The `step` of the browser's current entry. The open pages may still be those of another one, until `follow` has
   * run.
   */
  private currentStep = this.rootStep;
  private pendingOwnMoves = 0;
  /** Presses of Back and Forward that the pages have yet to follow. */
  private pendingUserMoves = 0;
  /** The pages that were open at each step. Forward opens them again. */
  private readonly pagesByStep = new Map<number, OpenPages | undefined>();
  private readonly restartRequested = new Subject<void>();

  /** The pods to open first after a reload: that of the page in the address, then that of the root page below it. */
  readonly podsBeforeReload: readonly (string | undefined)[] = [
    findPageBySegment(location.pathname.split('/').at(-1) ?? ''),
    getHistoryEntry()?.root,
  ].map((name) => name && getPodOfPage(name));

  /** The fragment of the address, if a link in rich text was opened in a new window. */
  readonly initialHash = location.hash;

  /** Reloads the app at its first page. Back can't return to the pages that were open. */
  restartApp(): void {
    this.restartRequested.next();
  }

  syncWithPages(): void {
    const userMoves = fromEvent<PopStateEvent>(window, 'popstate').pipe(
      map(({ state }) => this.setCurrentStep((state as Partial<HistoryEntry> | null)?.step ?? 0)),
      filter(() => this.pendingOwnMoves === 0 || --this.pendingOwnMoves < 0),
      map((steps) => {
        const targetStep = this.currentStep;
        this.pendingUserMoves++;
        return () => this.followUserMove(steps, targetStep);
      }),
    );
    const pageChanges = merge(
      this.navigation.pagesChanged,
      // Cameras, action sheets, some popovers and the menu open without `Navigation`.
      ...['Modal', 'Popover', 'ActionSheet'].flatMap((overlay) => [
        fromEvent(document, `ion${overlay}DidPresent`),
        fromEvent(document, `ion${overlay}DidDismiss`),
      ]),
      fromEvent(document, 'ionWillOpen'),
      fromEvent(document, 'ionDidClose'),
    ).pipe(map(() => () => this.updateHistory()));
    const backButtonPresses = fromEvent<CustomEvent<BackButtonEventDetail>>(document, 'ionBackButton');
    backButtonPresses.subscribe(({ detail }) =>
      detail.register(BACK_BUTTON_PRIORITY, () => void this.goBackOrMinimize().catch(console.error)),
    );
    merge(
      of(() => this.leaveOldEntries()),
      userMoves,
      pageChanges,
      // A reload waits in the same queue, so that dialogs that are closing can remove their history entries first.
      this.restartRequested.pipe(map(() => () => this.reloadWithoutHistory())),
    )
      .pipe(concatMap((step) => step().catch(console.error)))
      .subscribe();
  }

  /** Handles the back button of Android phones. If there is no step back, it minimizes the app. */
  private async goBackOrMinimize(): Promise<void> {
    if (document.fullscreenElement) await document.exitFullscreen();
    else if (!(await this.navigation.goBack())) await this.device.minimizeApp();
  }

  private async updateHistory(): Promise<void> {
    const { top, root: pod } = await this.navigation.getOpenPages();
    if (!top) return;
    const root = pod?.name;
    const step = this.rootStep + (await this.navigation.countStepsBack());
    if (this.pendingUserMoves) return;
    let historyStep = getHistoryEntry()?.step ?? this.rootStep;
    if (step < historyStep) await this.moveInHistory(step - historyStep);
    const address = document.baseURI + segmentOf(top.name) + location.search;
    for (; historyStep < step; historyStep++) history.pushState({ step: historyStep + 1, root }, '', address);
    // `replaceState` is slow and would delay the first page, so it is called only after a change.
    if (location.href !== address || getHistoryEntry()?.step !== step || getHistoryEntry()?.root !== root)
      history.replaceState({ step, root } satisfies HistoryEntry, '', address);
    this.currentStep = step;
    this.pagesByStep.set(step, await this.navigation.getReopenablePages());
  }

  /** Returns how many steps the browser has gone back. The number is negative for Forward. */
  private setCurrentStep(step: number): number {
    const steps = this.currentStep - step;
    this.currentStep = step;
    return steps;
  }

  /** Closes or opens pages after the user has pressed Back or Forward. Forward does not open dialogs again. */
  private async followUserMove(steps: number, targetStep: number): Promise<void> {
    this.pendingUserMoves--;
    for (; steps < 0; steps++) {
      const pages = this.pagesByStep.get(targetStep + steps + 1);
      if (!pages || !(await this.navigation.reopenPages(pages))) return this.moveInHistory(steps);
    }
    while (steps > 0 && (await this.navigation.goBack())) steps--;
    // After a step back to an entry from before a reload, the base is lower. If a dialog refused to close, `write`
    // restores its entry.
    this.rootStep = Math.min(this.rootStep, this.currentStep);
    await this.updateHistory();
  }

  /** After a reload only the first page is open, so the app leaves the history entries of the former pages. */
  private async leaveOldEntries(): Promise<void> {
    if (this.rootStep > 0) await this.moveInHistory(-this.rootStep);
    this.rootStep = this.currentStep = getHistoryEntry()?.step ?? 0;
  }

  private async reloadWithoutHistory(): Promise<void> {
    const steps = getHistoryEntry()?.step ?? 0;
    if (steps > 0) await this.moveInHistory(-steps);
    history.replaceState(null, '', document.baseURI + location.search);
    location.reload();
    // Never resolves: another move through the history would cancel the reload.
    return new Promise(() => undefined);
  }

  /**
   * Moves in the browser history, and waits for the event that reports the move. There is none if the browser has
   * deleted the entry, so the wait ends after a second.
   */
  private moveInHistory(steps: number): Promise<void> {
    this.pendingOwnMoves++;
    return new Promise((resolve) => {
      const finish = () => {
        clearTimeout(timer);
        resolve();
      };
      const timer = setTimeout(() => {
        this.pendingOwnMoves--;
        removeEventListener('popstate', finish);
        resolve();
      }, 1_000);
      addEventListener('popstate', finish, { once: true });
      history.go(steps);
    });
  }
}
