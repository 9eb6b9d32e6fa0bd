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
import { listStatuses, statusFilters, typeOf } from '../records';
import { dayOfRequest, TimeCardRequests } from '../time-card-requests';

addIcons({ calendarNumberOutline, calendarOutline, paperPlaneOutline, timeOutline });

/** The user's own requests about the time card, with their status. */
@Component({
  selector: 'page-time-card-my-requests',
  imports: [ui, FilterButton, NoManagerCard, PodHeader, RequestListContent, StatusBadge, TranslatePipe],
  template: `
    <app-pod-header page="TimeCard" heading="Minhas Solicitações">
      <app-filter-button [(value)]="requests.status" [of]="filters" />
    </app-pod-header>
    <app-request-list-content [list]="requests" [none]="requests.none()" icon="paper-plane-outline">
      <ion-list class="card">
        <ion-item *row="let request of requests" button [detail]="false" (click)="requests.open(request)">
          <ion-icon slot="start" [name]="typeOf(request)?.icon" aria-hidden="true" />
          <ion-label class="ion-text-wrap">
            <h3>{{ typeOf(request)?.text ?? '' | translate }}</h3>
            @if (request.date) {
              <p>{{ 'Data:' | translate }} {{ dayOfRequest(request) }}</p>
            }
          </ion-label>
          <app-status-badge slot="end" [status]="request.statusString" [of]="statuses" />
        </ion-item>
      </ion-list>
      <app-no-manager-card />
    </app-request-list-content>
  `,
})
export class TimeCardMyRequestsPage {
  private readonly line = inject(ReportingLine);

  protected readonly filters = statusFilters;
  protected readonly statuses = listStatuses;
  protected readonly typeOf = typeOf;
  protected readonly dayOfRequest = dayOfRequest;
  protected readonly requests = new TimeCardRequests({ isOffered: this.line.hasManagerByUserId });
}
