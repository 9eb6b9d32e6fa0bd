import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Account } from '../../../services/account';
import { PodHeader } from '../../../shared/headers/pod-header';
import { LocalNumberPipe } from '../../../shared/local-number';
import { TeamNodeTemplate, TeamTreeView } from '../../../shared/requests/team-tree-view';

/** The user's team, with the number of its members and of their pending requests. */
@Component({
  selector: 'page-vacations-team',
  imports: [LocalNumberPipe, PodHeader, TeamNodeTemplate, TeamTreeView, TranslatePipe],
  template: `
    <app-pod-header page="Vacations" heading="Minha Equipe" />
    <app-team-tree-view>
      <ng-container *teamNode="let node">
        @if (node.id === loggedUser()?.id) {
          <dl>
            <div>
              <dt>{{ 'Membros' | translate }}</dt>
              <dd>{{ countUsersManaged() | localNumber }}</dd>
            </div>
            <div>
              <dt>{{ 'Solicitações Pendentes' | translate }}</dt>
              <dd class="pending">{{ countPendingManagerRequests() | localNumber }}</dd>
            </div>
          </dl>
        }
      </ng-container>
    </app-team-tree-view>
  `,
  styles: `
    dl {
      display: flex;
      justify-content: space-between;
      gap: 16px;
      margin: 0;
      padding: 4px 16px 8px;
    }
    dt {
      color: var(--muted);
      font-size: 0.9rem;
    }
    dd {
      margin: 0;
      color: var(--ion-color-primary);
      font-size: 1.25rem;
      font-weight: 650;
    }
    div:last-child {
      text-align: end;
    }
    .pending {
      color: var(--ion-color-danger);
    }
  `,
})
export class VacationsTeamPage {
  readonly countUsersManaged = input<number>();
  readonly countPendingManagerRequests = input<number>();

  protected readonly loggedUser = inject(Account).loggedUser;
}
