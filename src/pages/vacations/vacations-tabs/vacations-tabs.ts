import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { airplane, people, thumbsUp } from 'ionicons/icons';
import { ReportingLine } from '../../../services/reporting-line';
import { Api } from '../../../services/server/api';
import { retryUntilAcceptedOrRejected } from '../../../services/server/request-retries';
import { type Tab, Tabs } from '../../../shared/headers/tabs';
import { watchUndecidedRequestCount } from '../../../shared/requests/pending-count';

addIcons({ airplane, people, thumbsUp });

/**
 * The tabs for users who decide on vacation requests: their own vacations, the requests of other people, and their
 * team.
 */
@Component({
  selector: 'page-vacations-tabs',
  imports: [Tabs],
  template: `<app-tabs [tabs]="tabs()" [initialPage]="isAsked() ? 'VacationsManagerPage' : undefined" />`,
})
export class VacationsTabsPage {
  /** True if the user manages a team. */
  readonly hasUserForManager = input(false, { transform: booleanAttribute });
  /** True if the user decides on the vacation requests of the whole company. */
  readonly isGeneralFeriasManager = input(false, { transform: booleanAttribute });
  /**
   * True if the user has opened the page from a notification about a team member's request. The tab with the requests
   * then opens first.
   */
  readonly isAsked = input(false, { transform: booleanAttribute });

  private readonly api = inject(Api);
  private readonly reportingLine = inject(ReportingLine);

  private readonly ownWaitingCount = watchUndecidedRequestCount(() =>
    this.api.get('/erp/request/ferias/countWaiting'),
  );
  private readonly teamRequestCount = watchUndecidedRequestCount(() =>
    this.hasUserForManager() ? this.api.get('/erp/request/manager/ferias/countRequested') : undefined,
  );
  private readonly teamSize = rxResource({
    params: () => this.hasUserForManager() || undefined,
    stream: () => this.reportingLine.countUsersManaged().pipe(retryUntilAcceptedOrRejected()),
  });

  protected readonly tabs = computed((): Tab[] => {
    const [hasUserForManager, isGeneralFeriasManager] = [
      this.hasUserForManager(),
      this.isGeneralFeriasManager(),
    ];
    const countUsersManaged = this.teamSize.hasValue() ? this.teamSize.value() : undefined;
    const countPendingManagerRequests = this.teamRequestCount();
    const tabs: Tab[] = [
      { page: 'VacationsHomePage', title: 'Minhas Férias', icon: 'airplane', badge: this.ownWaitingCount() },
      {
        page: 'VacationsManagerPage',
        title: 'Gestão Férias',
        icon: 'thumbs-up',
        params: { hasUserForManager, isGeneralFeriasManager },
        badge: countPendingManagerRequests,
      },
    ];
    if (hasUserForManager)
      tabs.push({
        page: 'VacationsTeamPage',
        title: 'Minha Equipe',
        icon: 'people',
        params: { countUsersManaged, countPendingManagerRequests },
        badge: countUsersManaged,
      });
    return tabs;
  });
}
