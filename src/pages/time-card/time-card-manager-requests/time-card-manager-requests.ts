import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import {
  calendarNumberOutline,
  calendarOutline,
  paperPlaneOutline,
  peopleOutline,
  timeOutline,
} from 'ionicons/icons';
import { ReportingLine } from '../../../services/reporting-line';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { FilterButton } from '../../../shared/lists/filter-button';
import { PersonRow } from '../../../shared/people/person-row';
import { RequestListContent } from '../../../shared/requests/request-list-content';
import { StatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import { findRequestType, statusesByCode, statusFilters } from '../records';
import { formatRequestDate, TimeCardRequests } from '../time-card-requests';

addIcons({ calendarNumberOutline, calendarOutline, paperPlaneOutline, peopleOutline, timeOutline });

/** The time card requests that the user's team has sent. */
@Component({
  selector: 'page-time-card-manager-requests',
  imports: [
    ui,
    EmptyCard,
    FilterButton,
    PersonRow,
    PodHeader,
    RequestListContent,
    StatusBadge,
    TranslatePipe,
  ],
  template: `
    <app-pod-header page="TimeCard" heading="Gerenciar Solicitações">
      <app-filter-button [(value)]="requests.status" [filters]="statusFilters" />
    </app-pod-header>
    <app-request-list-content
      [list]="requests"
      [emptyHeading]="requests.emptyText()"
      icon="paper-plane-outline"
    >
      <ion-list class="card">
        <app-person-row
          *row="let request of requests"
          [user]="request.requestUser ?? formerEmployee"
          [alternativeName]="request.userName"
          (click)="requests.openRequest(request)"
        >
          <p>
            <ion-icon [name]="findRequestType(request)?.icon" aria-hidden="true" />
            {{ findRequestType(request)?.text ?? '' | translate }}
          </p>
          @if (request.date) {
            <p>{{ 'Data:' | translate }} {{ formatRequestDate(request) }}</p>
          }
          <app-status-badge slot="end" [status]="request.statusString" [statusTable]="statuses" />
        </app-person-row>
      </ion-list>
      <app-empty-card icon="people-outline" heading="Você não é gestor de nenhum usuário." />
    </app-request-list-content>
  `,
  styles: 'ion-icon { vertical-align: -2px }',
})
export class TimeCardManagerRequestsPage {
  private readonly reportingLine = inject(ReportingLine);

  protected readonly statusFilters = statusFilters;
  protected readonly statuses = statusesByCode;
  protected readonly findRequestType = findRequestType;
  protected readonly formatRequestDate = formatRequestDate;
  /** Displayed in place of a requester who has left the company. */
  protected readonly formerEmployee = { id: 0, name: '' };
  protected readonly requests = new TimeCardRequests({
    isOffered: this.reportingLine.isUserManager,
    status: 'PENDING',
    forManager: true,
  });
}
