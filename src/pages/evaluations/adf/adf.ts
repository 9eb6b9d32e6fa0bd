import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { analyticsOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { AdfTO } from '../records';

addIcons({ analyticsOutline });

/** The yearly evaluations of employees by their managers. */
@Component({
  selector: 'page-adf',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader, RelativeTimePipe, TranslatePipe],
  template: `
    <app-pod-header page="Adf" />
    <app-list-content [list]="cycles">
      <ion-list class="card">
        <ion-item
          *row="let cycle of cycles"
          button
          lines="full"
          [detail]="false"
          (click)="openEvaluationCycle(cycle)"
        >
          <ion-label class="ion-text-wrap">
            <div class="row">
              <h2>{{ cycle.title }}</h2>
              <ion-badge [color]="cycle.expired ? 'medium' : 'success'">
                {{ (cycle.expired ? 'Encerrada' : 'Ativa') | translate }}
              </ion-badge>
            </div>
            <p>{{ cycle.description }}</p>
            <p class="row times">
              <span>{{ formatTimeSinceCycleCreation(cycle.publishDate | relativeTime: 'short') }}</span>
              @if (!cycle.expired) {
                <span>{{ 'Expira' | translate }} {{ cycle.expireDate | relativeTime }}</span>
              }
            </p>
          </ion-label>
        </ion-item>
      </ion-list>
      <app-empty-card icon="analytics-outline" heading="Não há avaliações" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
  styles: `
    h2 {
      flex: 1 1 min-content;
      min-width: 0;
    }
    .row {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      align-items: start;
      gap: 16px;
    }
    ion-badge {
      flex: none;
    }
    .times {
      margin-top: 8px;
      font-size: 0.8125rem;
    }
  `,
})
export class Adf {
  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly cycles = new PagedList<AdfTO>(PAGE_SIZE_FOR_ALL_ROWS, () => this.api.get('/adf/list'));

  protected formatTimeSinceCycleCreation(timeSinceCreation: string): string {
    return this.messages.translate('Criada há: {{time}}', { time: timeSinceCreation });
  }

  protected openEvaluationCycle({ id }: AdfTO): void {
    void this.navigation.push('AdfDetail', { id });
  }
}
