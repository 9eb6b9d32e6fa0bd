import { Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, first, map, merge, type Observable, Subject, switchMap, timer } from 'rxjs';
import type { ChatPostTO, ChatTO, CommentTO, TypingTO, WorkGroupTO } from '../records/records';

/** The events that pages and the app's shell publish, with their data. */
interface AppEventData {
  /** Displayed data is out of date: `Api` has sent a change, or a page has found a change by another user. */
  reloadPage: void;
  /** The user has returned to the app or opened the visible page again. Others may have changed data meanwhile. */
  doRefresh: void;
  /** The user has read something, so the counters of notices and pods are out of date. */
  updateNotificationCount: void;
  /** The user's own profile was changed. */
  updateLoggedUser: void;
  changeLocale: { value: string };
  hasInternetConnection: boolean;
  receivedChatPost: ChatPostTO;
  /** A conversation was loaded from the server. */
  loadedChat: ChatTO;
  /** The user has read the conversation with this id. */
  setAsViewed: number;
  isTyping: TypingTO;
  /** Colleagues have come online or gone offline. */
  connect_disconnect: void;
  /** A new comment was sent. `place` is the draft key of the record that it belongs to. */
  commented: { place: string; comment: CommentTO };
  /** A work group was loaded from the server. `group` is null if it no longer exists. */
  loadedGroup: { id: number; group: WorkGroupTO | null };
  /** The server has rejected a request because the user lacks the right, which may have been withdrawn. */
  forbidden: void;
}

type Topic = keyof AppEventData;

/** After a change the server may return stale data for this long. */
export const STALE_READS_MS = 3_000;

/**
 * Returns the time until which a refresh could undo a change in place. It is a little later than `serverCaughtUp`, so
 * that both lead to a single request.
 */
export const getStaleReadsEnd = (): number => performance.now() + STALE_READS_MS + 100;

/** Changes that belong together, and the closing of the page that sent them, lead to one refresh. */
const REFRESH_DELAY_MS = 300;

/** A change without a response delays refreshes by no more than this. */
const MAX_REFRESH_DELAY_MS = 10_000;

/**
 * What pages and the shell tell each other, and when displayed data is refreshed.
 *
 * Each change that `Api` sends leads to two refreshes: `changesSent` emits at once, `serverCaughtUp` when the server can no
 * longer return stale data. `refreshNeeded` emits for both, and when the user returns to the app.
 *
 * Refreshes wait while a change is being sent or followed up (`holdRefreshes`). Otherwise they could display the result before
 * the page has its response, and remove the form that still has work to do.
 */
@Service()
export class AppEvents {
  private readonly publishedEvents = new Subject<{ topic: Topic; data: unknown }>();
  private readonly holdCount = new BehaviorSubject(0);
  readonly changesSent = new Subject<void>();
  readonly serverCaughtUp = new Subject<void>();
  readonly refreshNeeded = merge(
    this.on('doRefresh').pipe(switchMap(() => this.waitForHolds())),
    this.changesSent,
    this.serverCaughtUp,
  );

  constructor() {
    // Runs without subscribers, too: a page that opens right after a change may have loaded stale data.
    this.afterLastChange(REFRESH_DELAY_MS).subscribe(this.changesSent);
    this.afterLastChange(STALE_READS_MS).subscribe(this.serverCaughtUp);
  }

  /** Delays refreshes until the returned function is called. */
  holdRefreshes(): () => void {
    const release = () => {
      if (timeout === undefined) return;
      clearTimeout(timeout);
      timeout = undefined;
      this.holdCount.next(this.holdCount.value - 1);
    };
    let timeout: ReturnType<typeof setTimeout> | undefined = setTimeout(release, MAX_REFRESH_DELAY_MS);
    this.holdCount.next(this.holdCount.value + 1);
    return release;
  }

  publish<T extends Topic>(topic: T, ...data: AppEventData[T] extends void ? [] : [AppEventData[T]]): void {
    this.publishedEvents.next({ topic, data: data[0] });
  }

  on<T extends Topic>(topic: T): Observable<AppEventData[T]> {
    return this.publishedEvents.pipe(
      filter((event) => event.topic === topic),
      map((event) => event.data as AppEventData[T]),
    );
  }

  /** Runs `run` at each event until the page is destroyed. Call it in the page's constructor. */
  listen<T extends Topic>(topic: T, run: (data: AppEventData[T]) => void): void {
    this.on(topic).pipe(takeUntilDestroyed()).subscribe(run);
  }

  private afterLastChange(delay: number): Observable<void> {
    return this.on('reloadPage').pipe(
      switchMap(() => timer(delay).pipe(switchMap(() => this.waitForHolds()))),
    );
  }

  private waitForHolds(): Observable<void> {
    return this.holdCount.pipe(
      first((count) => !count),
      map(() => undefined),
    );
  }
}
