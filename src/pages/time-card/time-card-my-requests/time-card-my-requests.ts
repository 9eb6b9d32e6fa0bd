import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendarNumberOutline, calendarOutline, paperPlaneOutline, timeOutline } from 'ionicons/icons';
import { ReportingLine } from '../../../services/reporting-line';
import { PodHeader } from '../../../shared/headers/pod-header';
import { FilterButton } from '../../../shared/lists/filter-button';
import { NoManagerCard } from '../../../shared/requests/no-manager-card';
import { RequestListContent } from '../../../shared/requests/request-list-content';
import { StatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import { findRequestType, statusesByCode, statusFilters } from '../records';
import { formatRequestDate, TimeCardRequests } from '../time-card-requests';

addIcons({ calendarNumberOutline, calendarOutline, paperPlaneOutline, timeOutline });

/** The user's own requests about the time card, with their status. */
@Component({
  selector: 'page-time-card-my-requests',
  imports: [ui, FilterButton, NoManagerCard, PodHeader, RequestListContent, StatusBadge, TranslatePipe],
  template: `
    <app-pod-header page="TimeCard" heading="Minhas Solicitações">
      <app-filter-button [(value)]="requests.status" [filters]="statusFilters" />
    </app-pod-header>
    <app-request-list-content
      [list]="requests"
      [emptyHeading]="requests.emptyText()"
      icon="paper-plane-outline"
    >
      <ion-list class="card">
        <ion-item
          *row="let request of requests"
          button
          [detail]="false"
          (click)="requests.openRequest(request)"
        >
          <ion-icon slot="start" [name]="findRequestType(request)?.icon" aria-hidden="true" />
          <ion-label class="ion-text-wrap">
            <h3>{{ findRequestType(request)?.text ?? '' | translate }}</h3>
            @if (request.date) {
              <p>{{ 'Data:' | translate }} {{ formatRequestDate(request) }}</p>
            }
          </ion-label>
          <app-status-badge slot="end" [status]="request.statusString" [statusTable]="statuses" />
        </ion-item>
      </ion-list>
      <app-no-manager-card />
    </app-request-list-content>
  `,
})
export class TimeCardMyRequestsPage {
  private readonly reportingLine = inject(ReportingLine);

  protected readonly statusFilters = statusFilters;
  protected readonly statuses = statusesByCode;
  protected readonly findRequestType = findRequestType;
  protected readonly formatRequestDate = formatRequestDate;
  protected readonly requests = new TimeCardRequests({ isOffered: this.reportingLine.hasManagerByUserId });
}
