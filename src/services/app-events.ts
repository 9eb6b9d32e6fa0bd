import { Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime, filter, map, merge, type Observable, share, Subject } from 'rxjs';
import type { ChatPostTO, ChatTO, CommentTO, TypingTO, WorkGroupTO } from '../records/records';

/** What screens and the shell tell each other, by topic. */
interface AppEventData {
  /** Something was changed here: lists and details bring themselves up to date. */
  reloadPage: void;
  /** The user is back, or opens once more what is on show: others may have changed it since. */
  doRefresh: void;
  /** Something was read: the counters of notices and pods follow. */
  updateNotificationCount: void;
  /** Requests were sent or decided: what counts them counts again. */
  updateCount: void;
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
  /** The members of a work group, or the user's part in it, were changed. */
  reloadWorkgroup: void;
  /** A work group as the server has it now, or no longer has it. */
  loadedGroup: { id: number; group: WorkGroupTO | null };
  /** The server has refused a call for which the user has no right, perhaps no longer. */
  forbidden: void;
}

type Topic = keyof AppEventData;

/** For so long a server may hand out what was there before it took a change. */
export const BEHIND = 3_000;

@Service()
export class AppEvents {
  private readonly published = new Subject<{ topic: Topic; data: unknown }>();
  /** What is on show may be out of date. */
  readonly outdated = merge(
    this.on('reloadPage'),
    this.on('doRefresh'),
    this.on('reloadPage').pipe(debounceTime(BEHIND)),
    // Also a screen that has come since is told.
  ).pipe(share());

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
  follow<T extends Topic>(topic: T, run: (data: AppEventData[T]) => void): void {
    this.on(topic).pipe(takeUntilDestroyed()).subscribe(run);
  }
}
