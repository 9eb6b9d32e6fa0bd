import { inject, Service } from '@angular/core';
import { finalize } from 'rxjs';
import { AppEvents } from './app-events';
import { Menu } from './menu';
import { Notifications } from './notifications';

/** Takes note that the user has seen something new. */
@Service()
export class ReadMarks {
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly notifications = inject(Notifications);

  /** Marks the notices of the content read: `mark('NEWS', 'news', 12)`. The pod's counters go down at once. */
  mark(entityType: string, podType: string, id: number): void {
    this.lowerCounts(podType);
    this.read(entityType, id);
  }

  /** The server then says how much is unread: what was seen may not have counted, or still does. */
  read(entityType: string, id: number): void {
    this.notifications
      .readNotification(entityType, id)
      .pipe(finalize(() => this.events.publish('updateNotificationCount')))
      .subscribe({ error: console.error });
  }

  /** One unread item less in the menu and in the footer. */
  lowerCounts(podType: string): void {
    this.menu.addToPodCount(podType, -1);
  }
}
