import { Component, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import {
  alertCircle,
  chatboxEllipsesOutline,
  checkmarkCircle,
  cog,
  createOutline,
  informationCircle,
} from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Permissions } from '../../../services/permissions';
import { Api } from '../../../services/server/api';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { FilterButton } from '../../../shared/lists/filter-button';
import { InfiniteScrollLoader } from '../../../shared/lists/infinite-scroll-loader';
import { ListStatus } from '../../../shared/lists/list-status';
import { LoadStatus } from '../../../shared/lists/load-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { StatusBadge, type StatusTable } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import { type ContactUsStatus, type ContactUsTO, reportStatuses } from '../records';

addIcons({
  alertCircle,
  chatboxEllipsesOutline,
  checkmarkCircle,
  cog,
  createOutline,
  informationCircle,
});

type StatusFilter = 'ALL' | ContactUsStatus;

const statusFilters = [
  { text: 'Todos os Status', value: 'ALL' as StatusFilter },
  ...Object.entries(reportStatuses).map(([value, { text }]) => ({ text, value: value as StatusFilter })),
];

/**
 * The list of reports that the user has sent to the company. Managers of the reporting channel see the reports of all
 * employees.
 */
@Component({
  selector: 'page-contact-us',
  imports: [
    ui,
    EmptyCard,
    FilterButton,
    FooterPodsBar,
    InfiniteScrollLoader,
    ListStatus,
    LoadStatus,
    LocalDatePipe,
    PodHeader,
    StatusBadge,
    TranslatePipe,
  ],
  templateUrl: './contact-us.html',
  styleUrl: './contact-us.scss',
})
export class Contactus {
  private readonly api = inject(Api);
  private readonly rights = inject(Permissions);
  protected readonly navigation = inject(Navigation);

  protected readonly manager = rxResource({
    stream: () => this.rights.getBasicOperation('MANAGER_CONTACTUS'),
  });
  protected readonly statusFilters = statusFilters;
  protected readonly statusFilter = signal<StatusFilter>('ALL');
  protected readonly statuses: StatusTable & Record<string, { icon: string }> = reportStatuses;

  protected readonly reports = new PagedList<ContactUsTO>(10, (first, length) => {
    if (!this.manager.hasValue()) return undefined;
    const response = this.manager.value()
      ? this.api.get<ReportListResponse>('/contactUs/admin/listAllRequests', {
          first,
          length,
          status: this.statusFilter(),
        })
      : this.api.get<ReportListResponse>('/contactUs/listMyRequests', { first, length });
    return response.pipe(map(({ data }) => data?.list ?? []));
  });

  constructor() {
    repeatWhilePageIsVisible(() => this.reports.refresh());
  }

  /** Selecting the same filter again reloads the list. */
  protected filterReportsByStatus(status: StatusFilter): void {
    if (status === this.statusFilter()) this.reports.reload();
    else this.statusFilter.set(status);
  }

  protected async createReport(): Promise<void> {
    if (await this.navigation.openModal('ContactUsFormPage')) this.reports.reloadAndScrollToTop();
  }
}

/** The server leaves out `list` if there are no reports. */
interface ReportListResponse {
  data?: { list?: ContactUsTO[] };
}
