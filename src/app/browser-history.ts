import { inject, Service } from '@angular/core';
import { concatMap, filter, fromEvent, map, merge, of, Subject } from 'rxjs';
import { Navigation, type OpenPages } from '../navigation/navigation';
import {
  findPageBySegment,
  getMenuEntryNameOfPage,
  getPageSegment,
  type PageName,
} from '../navigation/page-registry';
import { Device } from '../platform/device';

interface BackButtonEventDetail {
  register(priority: number, handler: () => void): void;
}

/**
 * Ionic's own handler for the back button has priority 100 and closes a dialog with all its pages. The app's handler
 * must run first.
 */
const BACK_BUTTON_HANDLER_PRIORITY = 101;

interface HistoryEntry {
  /** How often the user can go back in the app from this entry. */
  step: number;
  /** The app's root page. It is opened after a reload if the page in the address can't be opened directly. */
  root?: PageName;
}

const getCurrentHistoryEntry = () => history.state as Partial<HistoryEntry> | null;

/**
 * Gives the browser history one entry for each page that the user can go back to. The Back and Forward buttons of
 * browsers and phones then move through the app's pages.
 *
 * There are two kinds of changes:
 * - The app opens or closes a page. Then `syncHistoryWithOpenPages` adds history entries, or goes back in the history.
 * - The user presses Back or Forward, and the browser changes the address. Then the app closes or opens pages.
 *
 * All changes wait in one queue and run one after the other. If the app itself has caused a move in the history, the
 * browser's `popstate` event is ignored. As long as a press of Back or Forward is in the queue,
 * `syncHistoryWithOpenPages` changes nothing, because the pages don't match the address yet.
 */
@Service()
export class BrowserHistory {
  private readonly navigation = inject(Navigation);
  private readonly device = inject(Device);
  /** The `step` of the app's first page. It is above 0 if the history still has entries from before a reload. */
  private rootStep = getCurrentHistoryEntry()?.step ?? 0;
  /**
   * The position (`step`) of the current entry in the browser history. When the user presses Back or Forward, the
   * difference from the new position tells how many pages the app must close or open.
   */
  private currentStep = this.rootStep;
  private expectedPopstateEventCount = 0;
  /** How often the user has pressed Back or Forward without the app having closed or opened pages for it yet. */
  private pendingBackForwardPressCount = 0;
  /** For each position (`step`) in the browser history, the pages that were open there. Forward opens them again. */
  private readonly pagesByStep = new Map<number, OpenPages | undefined>();
  private readonly appRestartRequested = new Subject<void>();

  /** The sections of the app to open after a reload. The second one opens if the first one can't be opened. */
  readonly podsBeforeReload: readonly (string | undefined)[] = [
    findPageBySegment(location.pathname.split('/').at(-1) ?? ''),
    getCurrentHistoryEntry()?.root,
  ].map((name) => name && getMenuEntryNameOfPage(name));

  /** The part of the address after "#". It names a page if the user has opened a link in a new window. */
  readonly initialHash = location.hash;

  /** Reloads the app with its first page. The user can't go back to the earlier pages. */
  restartApp(): void {
    this.appRestartRequested.next();
  }

  keepHistoryInSyncWithPages(): void {
    const userMoves = fromEvent<PopStateEvent>(window, 'popstate').pipe(
      map(({ state }) => this.updateCurrentStep((state as Partial<HistoryEntry> | null)?.step ?? 0)),
      filter(() => this.expectedPopstateEventCount === 0 || --this.expectedPopstateEventCount < 0),
      map((steps) => {
        const targetStep = this.currentStep;
        this.pendingBackForwardPressCount++;
        return () => this.closeOrReopenPages(steps, targetStep);
      }),
    );
    const pageChanges = merge(
      this.navigation.pagesChanged,
      // `Navigation` doesn't report cameras, action sheets, the side menu and some popovers. Ionic's events do.
      ...['Modal', 'Popover', 'ActionSheet'].flatMap((overlay) => [
        fromEvent(document, `ion${overlay}DidPresent`),
        fromEvent(document, `ion${overlay}DidDismiss`),
      ]),
      fromEvent(document, 'ionWillOpen'),
      fromEvent(document, 'ionDidClose'),
    ).pipe(map(() => () => this.syncHistoryWithOpenPages()));
    const backButtonPresses = fromEvent<CustomEvent<BackButtonEventDetail>>(document, 'ionBackButton');
    backButtonPresses.subscribe(({ detail }) =>
      detail.register(
        BACK_BUTTON_HANDLER_PRIORITY,
        () => void this.goBackOrMinimizeApp().catch(console.error),
      ),
    );
    merge(
      of(() => this.skipHistoryEntriesFromBeforeReload()),
      userMoves,
      pageChanges,
      // The reload waits in the queue, so that closed dialogs can first remove their history entries.
      this.appRestartRequested.pipe(map(() => () => this.reloadAppAtFirstPage())),
    )
      .pipe(concatMap((step) => step().catch(console.error)))
      .subscribe();
  }

  /** Handles the back button of Android phones. On the first page, the button minimizes the app. */
  private async goBackOrMinimizeApp(): Promise<void> {
    if (document.fullscreenElement) await document.exitFullscreen();
    else if (!(await this.navigation.goBack())) await this.device.minimizeApp();
  }

  private async syncHistoryWithOpenPages(): Promise<void> {
    const { top, root: pod } = await this.navigation.getOpenPages();
    if (!top) return;
    const root = pod?.name;
    const step = this.rootStep + (await this.navigation.countPossibleBackPresses());
    if (this.pendingBackForwardPressCount) return;
    let historyStep = getCurrentHistoryEntry()?.step ?? this.rootStep;
    if (step < historyStep) await this.moveInBrowserHistory(step - historyStep);
    const address = document.baseURI + getPageSegment(top.name) + location.search;
    for (; historyStep < step; historyStep++) history.pushState({ step: historyStep + 1, root }, '', address);
    // `replaceState` is slow and would delay the first page, so it is called only after a change.
    if (
      location.href !== address ||
      getCurrentHistoryEntry()?.step !== step ||
      getCurrentHistoryEntry()?.root !== root
    )
      history.replaceState({ step, root } satisfies HistoryEntry, '', address);
    this.currentStep = step;
    this.pagesByStep.set(step, await this.navigation.getPagesForForwardButton());
  }

  /** Returns how many steps the browser has gone back. The number is negative for Forward. */
  private updateCurrentStep(newStep: number): number {
    const steps = this.currentStep - newStep;
    this.currentStep = newStep;
    return steps;
  }

  /** Closes or opens pages after the user has pressed Back or Forward. Forward does not open dialogs again. */
  private async closeOrReopenPages(remainingStepsBack: number, targetStep: number): Promise<void> {
    this.pendingBackForwardPressCount--;
    for (; remainingStepsBack < 0; remainingStepsBack++) {
      const pages = this.pagesByStep.get(targetStep + remainingStepsBack + 1);
      if (!pages || !(await this.navigation.reopenPages(pages)))
        return this.moveInBrowserHistory(remainingStepsBack);
    }
    while (remainingStepsBack > 0 && (await this.navigation.goBack())) remainingStepsBack--;
    // The user may have gone back to a history entry from before a reload, for which no page is open. The app's first
    // page then takes over this entry. Otherwise, the app would add a new entry, and Back would never leave the app.
    this.rootStep = Math.min(this.rootStep, this.currentStep);
    await this.syncHistoryWithOpenPages();
  }

  /** After a reload only the first page is open, so the history entries of the earlier pages are skipped. */
  private async skipHistoryEntriesFromBeforeReload(): Promise<void> {
    if (this.rootStep > 0) await this.moveInBrowserHistory(-this.rootStep);
    this.rootStep = this.currentStep = getCurrentHistoryEntry()?.step ?? 0;
  }

  private async reloadAppAtFirstPage(): Promise<void> {
    const steps = getCurrentHistoryEntry()?.step ?? 0;
    if (steps > 0) await this.moveInBrowserHistory(-steps);
    history.replaceState(null, '', document.baseURI + location.search);
    location.reload();
    // Never resolves, because further changes to the history would cancel the reload.
    return new Promise(() => undefined);
  }

  /**
   * Goes back or forward in the browser history, and waits for the browser's event. If the browser has deleted the
   * entry, no event comes, so the wait ends after a second.
   */
  private moveInBrowserHistory(steps: number): Promise<void> {
    this.expectedPopstateEventCount++;
    return new Promise((resolve) => {
      const finish = () => {
        clearTimeout(timer);
        resolve();
      };
      const timer = setTimeout(() => {
        this.expectedPopstateEventCount--;
        removeEventListener('popstate', finish);
        resolve();
      }, 1_000);
      addEventListener('popstate', finish, { once: true });
      history.go(steps);
    });
  }
}
