import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { cashOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { AppEvents } from '../../../services/app-events';
import { Notifications } from '../../../services/notifications';
import { ReadMarks } from '../../../services/read-marks';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';
import type { PaycheckTO } from '../records';

addIcons({ cashOutline });

/** The user's payslips and yearly statements. */
@Component({
  selector: 'page-paycheck',
  imports: [ui, EmptyCard, FooterPodsBar, JobTitlePipe, ListContent, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="Paycheck" />
    <app-list-content [list]="items">
      <ion-list class="card">
        <ion-item *row="let item of items" button [detail]="false" (click)="openPayDocument(item)">
          <ion-label class="ion-text-wrap">
            <h3>{{ item.descricao | jobTitle }}</h3>
          </ion-label>
          @if (isNewPayDocument(item)) {
            <ion-badge slot="end">{{ 'Novo' | translate }}</ion-badge>
          }
        </ion-item>
      </ion-list>
      <app-empty-card icon="cash-outline" heading="Não há registros" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
})
export class Paycheck {
  private readonly api = inject(Api);
  private readonly events = inject(AppEvents);
  private readonly readMarks = inject(ReadMarks);
  private readonly navigation = inject(Navigation);
  private readonly notifications = inject(Notifications);

  protected readonly items = new PagedList<PaycheckTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/timeCard/listUserPaycheck'),
  );

  protected readonly isNewPayDocument = ({ lido }: PaycheckTO) => lido === 0 || lido === false;

  protected openPayDocument(selectedPaycheck: PaycheckTO): void {
    this.markPayDocumentAsRead(selectedPaycheck.id);
    void this.navigation.push(
      selectedPaycheck.tipo === 'paycheck' ? 'PaycheckDetailsPage' : 'PaycheckRendimentoPage',
      { selectedPaycheck },
    );
  }

  private markPayDocumentAsRead(payDocumentId: number): void {
    this.notifications.readNotification('PAYCHECK', payDocumentId).subscribe({
      next: () => {
        // After a double tap this code runs twice, but the number of unread payslips must go down only once.
        if (this.items.rows().some((item) => item.id === payDocumentId && this.isNewPayDocument(item)))
          this.readMarks.lowerUnreadCountOfMenuEntry('paycheck');
        this.items.changeRows((items) =>
          items.map((item) => (item.id === payDocumentId ? { ...item, lido: true } : item)),
        );
        this.events.publish('updateNotificationCount');
      },
      error: console.error,
    });
  }
}
