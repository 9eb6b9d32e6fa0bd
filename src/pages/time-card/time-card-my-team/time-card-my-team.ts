import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { PodHeader } from '../../../shared/headers/pod-header';
import type { TeamTreeNode } from '../../../shared/requests/team-tree';
import { TeamNodeTemplate, TeamTreeView } from '../../../shared/requests/team-tree-view';
import { ui } from '../../../shared/ui';

/** The user's team, with the overtime and the missing hours of its members. */
@Component({
  selector: 'page-time-card-my-team',
  imports: [ui, PodHeader, TeamNodeTemplate, TeamTreeView, TranslatePipe],
  template: `
    <app-pod-header page="TimeCard" heading="Minha Equipe" />
    <app-team-tree-view>
      <ng-container *teamNode="let node">
        @if (node.saldoStringPositive) {
          <dl>
            <div>
              <dt>{{ 'Equipe' | translate }}</dt>
              <dt>{{ 'Saldo' | translate }}</dt>
            </div>
            <div class="more">
              <dd>
                {{ node.usersPositive }}
                {{ ((node.usersPositive ?? 0) > 1 ? 'positivos' : 'positivo') | translate }}
              </dd>
              <dd>{{ node.saldoStringPositive }}</dd>
            </div>
            <div class="less">
              <dd>
                {{ node.usersNegative }}
                {{ ((node.usersNegative ?? 0) > 1 ? 'negativos' : 'negativo') | translate }}
              </dd>
              <dd>{{ node.saldoStringNegative }}</dd>
            </div>
          </dl>
        }
        @if (node.saldoString) {
          <ion-item button [detail]="false" lines="none" (click)="openTeamMemberTimeCard(node)">
            <ion-label color="primary">{{ 'Ajustar Ponto' | translate }}</ion-label>
            @if (node.saldoLong === undefined) {
              <ion-note slot="end">{{ 'Não disponível' | translate }}</ion-note>
            } @else {
              <ion-note slot="end" [color]="node.saldoLong < 0 ? 'danger' : 'primary'">
                {{ node.saldoString | translate }}
              </ion-note>
            }
          </ion-item>
        }
      </ng-container>
    </app-team-tree-view>
  `,
  styles: `
    dl {
      margin: 0;
      padding: 4px 16px 12px;
    }
    div {
      display: flex;
      justify-content: space-between;
    }
    dt {
      color: var(--muted);
    }
    dd {
      margin: 0;
      font-weight: 600;
    }
    ion-note {
      font-size: 1rem;
      font-weight: 600;
    }
    .more {
      color: var(--ion-color-primary);
    }
    .less {
      color: var(--ion-color-danger);
    }
  `,
})
export class TimeCardMyTeamPage {
  private readonly navigation = inject(Navigation);

  protected openTeamMemberTimeCard(selectedUser: TeamTreeNode): void {
    void this.navigation.openModal('TimeCardMyTeamDetailPage', { selectedUser });
  }
}
