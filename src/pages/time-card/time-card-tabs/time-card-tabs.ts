import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { paperPlane, people, thumbsUp, time } from 'ionicons/icons';
import { ReportingLine } from '../../../services/reporting-line';
import { Api } from '../../../services/server/api';
import { retryUntilAcceptedOrRejected } from '../../../services/server/request-retries';
import { type Tab, Tabs } from '../../../shared/headers/tabs';
import { watchUndecidedRequestCount } from '../../../shared/requests/pending-count';

addIcons({ paperPlane, people, thumbsUp, time });

/** The tabs of the time card: the user's own time card and requests. Managers also have tabs for their team. */
@Component({
  selector: 'page-time-card-tabs',
  imports: [Tabs],
  template: `<app-tabs [tabs]="tabs()" [initialPage]="begin()" />`,
})
export class TimeCardTabs {
  /** The first tab to open, if the user has opened the page from a notification about a request. */
  readonly begin = input<'TimeCardMyRequestsPage' | 'TimeCardManagerRequestsPage'>();

  private readonly api = inject(Api);
  private readonly reportingLine = inject(ReportingLine);

  private readonly managerCheck = rxResource({
    stream: () => this.reportingLine.isUserManager().pipe(retryUntilAcceptedOrRejected()),
  });
  private readonly isManager = computed(() => this.managerCheck.hasValue() && this.managerCheck.value());
  private readonly ownRequestCount = watchUndecidedRequestCount(() =>
    this.api.get('/timeCard/wrapper/countMyRequests'),
  );
  private readonly teamRequestCount = watchUndecidedRequestCount(() =>
    this.isManager() ? this.api.get('/timeCard/wrapper/countManagerRequests') : undefined,
  );

  protected readonly tabs = computed((): Tab[] => [
    { page: 'TimeCardHome', title: 'Meu Ponto', icon: 'time' },
    {
      page: 'TimeCardMyRequestsPage',
      title: 'Minhas Solicitações',
      icon: 'paper-plane',
      badge: this.ownRequestCount(),
    },
    ...(this.isManager()
      ? [
          { page: 'TimeCardMyTeamPage', title: 'Minha Equipe', icon: 'people' } as const,
          {
            page: 'TimeCardManagerRequestsPage',
            title: 'Gestão Solicitações',
            icon: 'thumbs-up',
            badge: this.teamRequestCount(),
          } as const,
        ]
      : []),
  ]);
}
