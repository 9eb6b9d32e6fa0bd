import { inject, Service } from '@angular/core';
import { finalize, type Observable } from 'rxjs';
import { AppEvents } from './app-events';
import { Menu } from './menu';
import { Notifications } from './notifications';

/** Marks content as read, and updates the unread counters. */
@Service()
export class ReadMarks {
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly notifications = inject(Notifications);

  /**
   * Marks the notifications about a record as read, and lowers the counter of its menu entry at once. Example:
   * `markContentAsRead('NEWS', 'news', 12)`.
   */
  markContentAsRead(entityType: string, menuEntryKey: string, recordId: number): void {
    this.lowerUnreadCountOfMenuEntry(menuEntryKey);
    this.markNotificationsAboutRecordAsRead(entityType, recordId);
  }

  /**
   * Marks the notifications about a record as read. Then loads all counters again, because only the server knows which
   * notifications were unread.
   */
  markNotificationsAboutRecordAsRead(entityType: string, recordId: number): void {
    this.updateCountersAfter(this.notifications.readNotification(entityType, recordId));
  }

  /** Marks all notifications as read, except for those about requests that the user still has to decide. */
  markAllNotificationsAsRead(): void {
    this.updateCountersAfter(this.notifications.readAllNotificationsExceptAbonoRequest());
    this.notifications.clearNotificationsCount();
  }

  private updateCountersAfter(request: Observable<unknown>): void {
    request
      .pipe(finalize(() => this.events.publish('updateNotificationCount')))
      .subscribe({ error: console.error });
  }

  lowerUnreadCountOfMenuEntry(menuEntryKey: string): void {
    this.menu.addToUnreadCountOfMenuEntry(menuEntryKey, -1);
  }
}
