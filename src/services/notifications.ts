import { inject, Service, signal } from '@angular/core';
import { map, type Observable, Subject, Subscription, takeUntil } from 'rxjs';
import { Api } from './api';
import { retryUntilAnswered } from './until-reached';

/** The user's unread notices, as the badge on the bell counts them. */
@Service()
export class Notifications {
  private readonly api = inject(Api);

  readonly notificationsCount = signal(0);
  private readonly cleared = new Subject<void>();
  private counting = Subscription.EMPTY;

  readNotification(entityType: string, resourceId: number): Observable<string> {
    return this.api.withoutRefresh.send('PUT', '/notification/readNotification', null, {
      entityType,
      resourceId,
    });
  }

  readAllNotificationsExceptAbonoRequest(): Observable<string> {
    return this.api.withoutRefresh.send('PUT', '/notification/readAllExceptAbonoRequest');
  }

  countNotification(): Observable<number> {
    return this.api.getText('/notification/count').pipe(
      map((text) => Number(text)),
      takeUntil(this.cleared),
    );
  }

  /** Everything has been read, whatever a count on its way is about to say. */
  clearNotificationsCount(): void {
    this.cleared.next();
    this.notificationsCount.set(0);
  }

  /** Counts the unread notices again for the bell, whose badge stays as it is until the server answers. */
  refreshNotificationsCount(): void {
    this.counting.unsubscribe();
    this.counting = this.countNotification()
      .pipe(retryUntilAnswered())
      .subscribe({ next: (count) => this.notificationsCount.set(count || 0), error: console.error });
  }
}
