import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { notificationsOutline } from 'ionicons/icons';
import { findContentOfNotification } from '../../../app/notification-centre';
import { Navigation } from '../../../navigation/navigation';
import { toComparableText } from '../../../records/file-address';
import type { NotificationTO } from '../../../records/records';
import { Api } from '../../../services/server/api';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { Avatar } from '../../../shared/people/avatar';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';

addIcons({ notificationsOutline });

/** A dialog with the user's notifications. Returns the notification that the user has tapped. */
@Component({
  selector: 'page-notifications',
  imports: [
    ui,
    Avatar,
    DialogHeader,
    EmptyCard,
    ListContent,
    PersonNamePipe,
    RelativeTimePipe,
    SpanHtml,
    TranslatePipe,
  ],
  templateUrl: './notifications.html',
  styleUrl: './notifications.scss',
})
export class NotificationsPage {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly notifications = new PagedList(
    10,
    (pageNumber, pageSize) =>
      this.api.getList<NotificationTO>('/notification/list', { pageNumber, pageSize }),
    // Notifications have no id, so the whole content of a notification serves as its key.
    { key: (notice) => toComparableText(notice) },
  );

  /**
   * Notifications about requests to excuse missed working time are always displayed as unread, because a manager must
   * decide on each request. All other notifications are marked as read when this dialog opens.
   */
  protected isAboutAbonoRequest({ entityType }: NotificationTO): boolean {
    return entityType === 'TIMECARDABONO';
  }

  protected dismiss(): void {
    void this.navigation.close();
  }

  protected navigate(notification: NotificationTO): void {
    if (findContentOfNotification(notification)) void this.navigation.close(notification);
  }
}
