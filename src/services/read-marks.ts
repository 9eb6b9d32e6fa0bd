import { inject, Service } from '@angular/core';
import { finalize } from 'rxjs';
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
   * Marks the notices about a record as read, and lowers the pod's unread counter at once. Example: `mark('NEWS',
   * 'news', 12)`.
   */
  markContentAsRead(entityType: string, podType: string, id: number): void {
    this.lowerUnreadCount(podType);
    this.markNoticesAsRead(entityType, id);
  }

  /**
   * Marks the notices about a record as read. All counters are then loaded again, because only the server knows which
   * notices were unread.
   */
  markNoticesAsRead(entityType: string, id: number): void {
    this.notifications
      .readNotification(entityType, id)
      .pipe(finalize(() => this.events.publish('updateNotificationCount')))
      .subscribe({ error: console.error });
  }

  /** Lowers the pod's unread counter by one, in the menu and in the footer. */
  lowerUnreadCount(podType: string): void {
    this.menu.addToUnreadCount(podType, -1);
  }
}
