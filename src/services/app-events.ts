import { Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, first, map, merge, type Observable, Subject, switchMap, timer } from 'rxjs';
import type { ChatPostTO, ChatTO, CommentTO, TypingTO, WorkGroupTO } from '../records/records';

interface AppEventData {
  /** The displayed data is out of date, because the user or a colleague has changed it. */
  dataChanged: void;
  /** The user has returned to the app or opened the visible page again. The page should refresh its data. */
  doRefresh: void;
  /** The unread counters may be out of date, for example because the user has read something. */
  updateNotificationCount: void;
  /** The user's own profile was changed. */
  updateLoggedUser: void;
  changeLocale: { value: string };
  hasInternetConnection: boolean;
  receivedChatPost: ChatPostTO;
  /** A conversation was loaded from the server. */
  loadedChat: ChatTO;
  /** The user has read the conversation with this id. */
  conversationRead: number;
  isTyping: TypingTO;
  /** Colleagues have come online or gone offline. */
  onlineUsersChanged: void;
  /** The user has sent a comment. `place` is the draft key, which names the record that the comment belongs to. */
  commented: { place: string; comment: CommentTO };
  /** A work group was loaded from the server. `group` is null if the group no longer exists. */
  loadedGroup: { id: number; group: WorkGroupTO | null };
  /** The server has rejected a request because the user lacks the permission. */
  forbidden: void;
}

type Topic = keyof AppEventData;

/** After a change the server may return stale data for this long. */
export const STALE_DATA_PERIOD_AFTER_CHANGE_MS = 3_000;

/**
 * Returns the time after which the server has stopped returning stale data. An earlier refresh could undo a displayed
 * change. `changedAt` is the time of the change, by `performance.now()`.
 */
export const getEndOfStaleDataPeriod = (changedAt = performance.now()): number =>
  changedAt + STALE_DATA_PERIOD_AFTER_CHANGE_MS + 100;

/** Several changes within this time lead to a single refresh. */
const REFRESH_DELAY_AFTER_CHANGE_MS = 300;

/** A refresh waits at most this long for a change that is being sent. */
const MAX_REFRESH_PAUSE_MS = 10_000;

/**
 * Passes events between the parts of the app, and decides when displayed data is refreshed.
 *
 * Each change that `Api` sends leads to two refreshes. `serverDataChanged` emits at once, and
 * `staleDataPeriodEnded` emits when the server no longer returns stale data. `refreshNeeded` emits in both cases,
 * and when the user returns to the app.
 *
 * While a change is being sent, refreshes wait. Without this, a refresh could remove a form from the page before the
 * form has received the server's response.
 */
@Service()
export class AppEvents {
  private readonly publishedEvents = new Subject<{ topic: Topic; data: unknown }>();
  private readonly pendingChangeCount = new BehaviorSubject(0);
  /** The number of changes that have been sent to the server since the start of the app. */
  sentChangeCount = 0;
  /** Until this time, the server may return data without the user's last change. */
  staleDataPeriodEnd = 0;
  readonly serverDataChanged = new Subject<void>();
  readonly staleDataPeriodEnded = new Subject<void>();
  readonly refreshNeeded = merge(
    this.on('doRefresh').pipe(switchMap(() => this.waitForPendingChanges())),
    this.serverDataChanged,
    this.staleDataPeriodEnded,
  );

  constructor() {
    // These subscriptions start the timers even if no page listens yet. A page that opens right after a change may load
    // stale data, and must still receive `staleDataPeriodEnded`.
    this.emitAfterLastChange(REFRESH_DELAY_AFTER_CHANGE_MS).subscribe(this.serverDataChanged);
    this.emitAfterLastChange(STALE_DATA_PERIOD_AFTER_CHANGE_MS).subscribe(this.staleDataPeriodEnded);
  }

  /** Call the returned function to allow refreshes again. Otherwise, they are allowed again after ten seconds. */
  pauseRefreshes(): () => void {
    const release = () => {
      if (timeout === undefined) return;
      clearTimeout(timeout);
      timeout = undefined;
      this.pendingChangeCount.next(this.pendingChangeCount.value - 1);
    };
    let timeout: ReturnType<typeof setTimeout> | undefined = setTimeout(release, MAX_REFRESH_PAUSE_MS);
    this.pendingChangeCount.next(this.pendingChangeCount.value + 1);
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

  /** Calls `run` for each event until the page is destroyed. Must be called in the page's constructor. */
  listenUntilPageIsDestroyed<T extends Topic>(topic: T, run: (data: AppEventData[T]) => void): void {
    this.on(topic).pipe(takeUntilDestroyed()).subscribe(run);
  }

  private emitAfterLastChange(delayMs: number): Observable<void> {
    return this.on('dataChanged').pipe(
      switchMap(() => timer(delayMs).pipe(switchMap(() => this.waitForPendingChanges()))),
    );
  }

  private waitForPendingChanges(): Observable<void> {
    return this.pendingChangeCount.pipe(
      first((count) => !count),
      map(() => undefined),
    );
  }
}
