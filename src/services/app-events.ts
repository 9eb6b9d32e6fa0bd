import { Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  BehaviorSubject,
  debounceTime,
  filter,
  first,
  map,
  merge,
  type Observable,
  Subject,
  switchMap,
} from 'rxjs';
import type { ChatPostTO, ChatTO, CommentTO, TypingTO, WorkGroupTO } from '../records/records';

/** What screens and the shell tell each other, by topic. */
interface AppEventData {
  /** `Api` has sent a change to the server, or a screen has found that its record was changed by someone else. */
  reloadPage: void;
  /** The user has returned to the app, or opens the visible screen again: others may have changed something. */
  doRefresh: void;
  /** The user has read something: the counters of notices and pods are loaded again. */
  updateNotificationCount: void;
  /** The user's own profile was changed. */
  updateLoggedUser: void;
  changeLocale: { value: string };
  hasInternetConnection: boolean;
  receivedChatPost: ChatPostTO;
  /** A conversation as the server has it now. */
  loadedChat: ChatTO;
  /** The conversation with this id has been read. */
  setAsViewed: number;
  isTyping: TypingTO;
  /** Colleagues have come online or left. */
  connect_disconnect: void;
  /** A comment has arrived; `place` names what it belongs to. */
  commented: { place: string; comment: CommentTO };
  /** A work group as the server has it now, or no longer has it. */
  loadedGroup: { id: number; group: WorkGroupTO | null };
  /** The server has refused a call for which the user has no right, perhaps no longer. */
  forbidden: void;
}

type Topic = keyof AppEventData;

/** After a change the server may return stale data for this long. */
export const STALE_READS_MS = 3_000;

/**
 * After a change in place, a refresh before this time could undo the change. It is a little later than `serverCaughtUp`, so that
 * both lead to one request.
 */
export const getStaleReadsEnd = (): number => performance.now() + STALE_READS_MS + 100;

/** Requests that belong together, and the closing of the screen that sent them, lead to one refresh. */
const REFRESH_DELAY_MS = 300;

@Service()
export class AppEvents {
  private readonly published = new Subject<{ topic: Topic; data: unknown }>();
  /** The server has had time to catch up with the last change. */
  readonly serverCaughtUp = new Subject<void>();
  /** Displayed data may be out of date. Emits twice for a change: at once, and when the server has caught up. */
  readonly refreshNeeded = merge(
    this.on('doRefresh'),
    this.on('reloadPage').pipe(debounceTime(REFRESH_DELAY_MS)),
    this.serverCaughtUp,
  ).pipe(
    switchMap(() => this.pendingWork.pipe(first((count) => !count))),
    map(() => undefined),
  );
  /**
   * How many changes are being sent or followed up. Refreshes wait for them: they could display the result before the page
   * has its response, and take the form away that still has work to do.
   */
  private readonly pendingWork = new BehaviorSubject(0);

  constructor() {
    // Runs without subscribers, too: a screen that opens right after a change may have loaded stale data.
    this.on('reloadPage').pipe(debounceTime(STALE_READS_MS)).subscribe(this.serverCaughtUp);
  }

  holdRefreshes(): void {
    this.pendingWork.next(this.pendingWork.value + 1);
  }

  releaseRefreshes(): void {
    this.pendingWork.next(this.pendingWork.value - 1);
  }

  publish<T extends Topic>(topic: T, ...data: AppEventData[T] extends void ? [] : [AppEventData[T]]): void {
    this.published.next({ topic, data: data[0] });
  }

  on<T extends Topic>(topic: T): Observable<AppEventData[T]> {
    return this.published.pipe(
      filter((event) => event.topic === topic),
      map((event) => event.data as AppEventData[T]),
    );
  }

  /** Runs at each event as long as the screen is there that calls this while it is set up. */
  listen<T extends Topic>(topic: T, run: (data: AppEventData[T]) => void): void {
    this.on(topic).pipe(takeUntilDestroyed()).subscribe(run);
  }
}
