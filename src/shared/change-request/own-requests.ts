import { Component, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { add, documentTextOutline } from 'ionicons/icons';
import type { PageName } from '../../navigation/page-registry';
import { Menu } from '../../services/menu';
import { LocalDatePipe } from '../dates/local-date';
import { FooterPodsBar } from '../headers/footer-pods-bar';
import { PodHeader } from '../headers/pod-header';
import { EmptyCard } from '../lists/empty-card';
import { ListContent } from '../lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../lists/paged-list';
import { repeatWhilePageIsVisible } from '../refresh-triggers';
import { StatusBadge, type StatusTable } from '../status-badge';
import { ui } from '../ui';
import { type ErpRequestItemTO, requestStatuses } from './records';
import { type ErpListType, RequestLists } from './request-lists';

addIcons({ add, documentTextOutline });

/** The page content for a list of the user's requests to HR, with a button for a new request. */
@Component({
  selector: 'app-own-requests',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, LocalDatePipe, PodHeader, StatusBadge, TranslatePipe],
  template: `
    <app-pod-header [page]="page()" [heading]="menu.getPod(page())?.title ?? 'Solicitações'">
      <ion-button [attr.aria-label]="'Solicitar' | translate" (click)="newRequestTapped.emit()">
        <ion-icon slot="icon-only" name="add" />
      </ion-button>
    </app-pod-header>
    <app-list-content [list]="requests">
      <ion-list class="card">
        <ion-item
          *row="let request of requests"
          button
          [detail]="false"
          (click)="requestTapped.emit(request)"
        >
          <ion-label class="ion-text-wrap">
            <h3>{{ request.tipoString | translate }}</h3>
            <p>{{ request.createdOn | localDate: 'dayTime' }}</p>
          </ion-label>
          <app-status-badge slot="end" [status]="request.statusString" [statusTable]="statusTable()" />
        </ion-item>
      </ion-list>
      <app-empty-card icon="document-text-outline" [heading]="emptyText()" (click)="newRequestTapped.emit()">
        <ion-button expand="block">{{ 'Solicitar' | translate }}</ion-button>
      </app-empty-card>
    </app-list-content>
    <app-footer-pods-bar />
  `,
  styles: `
    :host {
      display: contents;
    }
    app-empty-card {
      cursor: pointer;
    }
  `,
})
export class OwnRequests {
  readonly page = input.required<PageName>();
  readonly listType = input.required<ErpListType>();
  readonly statusTable = input<StatusTable>(requestStatuses);
  /** Explains what the user can request. Displayed while the list is empty. */
  readonly emptyText = input.required<string>();
  readonly newRequestTapped = output();
  readonly requestTapped = output<ErpRequestItemTO>();

  protected readonly menu = inject(Menu);
  private readonly requestLists = inject(RequestLists);

  protected readonly requests = new PagedList<ErpRequestItemTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.requestLists.loadRequestList(this.listType()),
  );

  constructor() {
    repeatWhilePageIsVisible(() => this.requests.refresh());
  }

  /** Call this method after a request has been withdrawn or changed. */
  reloadRequests(): void {
    this.requests.reload();
  }

  /** Call this method after a request has been sent. The list then scrolls to the new request. */
  showNewestRequest(): void {
    this.requests.reloadAndScrollToTop();
  }
}
