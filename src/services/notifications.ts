import { inject, Service, signal } from '@angular/core';
import { map, type Observable, Subject, Subscription, takeUntil } from 'rxjs';
import { Api } from './server/api';
import { retryUntilAcceptedOrRejected } from './server/request-retries';

/** The number of unread notifications, displayed as a badge on the bell. */
@Service()
export class Notifications {
  private readonly api = inject(Api);

  readonly notificationsCount = signal(0);
  private readonly notificationsCountCleared = new Subject<void>();
  private countRequest = Subscription.EMPTY;

  /** Marks the notifications about a record as read. */
  readNotification(entityType: string, resourceId: number): Observable<string> {
    return this.api.withoutRefresh.send('PUT', '/notification/readNotification', null, {
      entityType,
      resourceId,
    });
  }

  readAllNotificationsExceptAbonoRequest(): Observable<string> {
    return this.api.withoutRefresh.send('PUT', '/notification/readAllExceptAbonoRequest');
  }

  /** Loads the number of unread notifications. */
  countNotification(): Observable<number> {
    return this.api.getText('/notification/count').pipe(
      map((text) => Number(text)),
      takeUntil(this.notificationsCountCleared),
    );
  }

  /**
   * Sets the counter to 0 after all notifications have been read. Ignores a number that is still loading, because it
   * may be out of date.
   */
  clearNotificationsCount(): void {
    this.notificationsCountCleared.next();
    this.notificationsCount.set(0);
  }

  /** Loads the counter from the server. The badge keeps its old number until the server responds. */
  refreshNotificationsCount(): void {
    this.countRequest.unsubscribe();
    this.countRequest = this.countNotification()
      .pipe(retryUntilAcceptedOrRejected())
      .subscribe({ next: (count) => this.notificationsCount.set(count || 0), error: console.error });
  }
}
