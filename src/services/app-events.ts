import { Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, map, type Observable, Subject } from 'rxjs';
import type { ChatPostTO, ChatTO, CommentTO, TypingTO, WorkGroupTO } from '../records/records';

/** What screens and the shell tell each other, by topic. */
interface AppEventData {
  reloadPage: void;
  updateNotificationCount: void;
  updateLoggedUser: void;
  changeLocale: { value: string };
  hasInternetConnection: boolean;
  receivedChatPost: ChatPostTO;
  /** A conversation as the server has it now. */
  loadedChat: ChatTO;
  isTyping: TypingTO;
  /** A comment has arrived; `place` names what it belongs to. */
  commented: { place: string; comment: CommentTO };
  connect_disconnect: void;
  /** The conversation with this id has been read. */
  setAsViewed: number;
  reloadWorkgroup: void;
  /** A work group as the server has it now, or no longer has it. */
  loadedGroup: { id: number; group: WorkGroupTO | null };
  /** The server has refused a call for which the user has no right, perhaps no longer. */
  forbidden: void;
  doRefresh: void;
  /** Requests were sent or decided: what counts them counts again. */
  updateCount: void;
}

type Topic = keyof AppEventData;

@Service()
export class AppEvents {
  private readonly published = new Subject<{ topic: Topic; data: unknown }>();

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
