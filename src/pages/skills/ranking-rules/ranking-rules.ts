import { Component, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { LoadStatus } from '../../../shared/lists/load-status';
import { LocalNumberPipe } from '../../../shared/local-number';
import { ui } from '../../../shared/ui';
import type { RankingRuleTO } from '../records';

/** Shows how many points users earn for each activity. */
@Component({
  selector: 'page-ranking-rules',
  imports: [ui, DialogHeader, LoadStatus, LocalNumberPipe, TranslatePipe],
  template: `
    <app-dialog-header heading="Regras de Pontuação" cancelText="Fechar" (cancelled)="navigation.close()" />
    <ion-content>
      @if (rules.hasValue()) {
        <ion-list class="card">
          @for (rule of rules.value(); track $index) {
            <ion-item lines="inset">
              <ion-label class="ion-text-wrap">{{ rule.description }}</ion-label>
              <ion-badge slot="end">{{ rule.points | localNumber }} Quenits</ion-badge>
            </ion-item>
          } @empty {
            <ion-item lines="none">
              <ion-label color="medium">{{ 'Não há registros' | translate }}</ion-label>
            </ion-item>
          }
        </ion-list>
      } @else {
        <app-load-status [resource]="rules" />
      }
    </ion-content>
  `,
})
export class RankingRulesPage {
  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);

  protected readonly rules = rxResource({
    stream: () => this.api.getList<RankingRuleTO>('/ranking/rules'),
  });
}
