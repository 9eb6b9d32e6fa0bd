import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ribbon, ribbonOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { ExpertiseBadgeTO } from '../records';

addIcons({ ribbon, ribbonOutline });

/** All expertise badges. The badges that the signed-in user has earned are coloured. */
@Component({
  selector: 'page-expertise',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="Expertise" />
    <app-list-content [list]="badges">
      <ion-list class="card">
        <ion-item *row="let badge of badges" button lines="inset" (click)="openExpertiseBadge(badge)">
          <ion-icon
            slot="start"
            name="ribbon"
            [color]="badge.hasExpertise ? 'warning' : 'medium'"
            aria-hidden="true"
          />
          <ion-label class="ion-text-wrap">
            <h3>{{ badge.title }}</h3>
            <p [class.earned]="badge.hasExpertise">
              {{ (badge.hasExpertise ? 'Conquistada' : 'Não Conquistada') | translate }}
            </p>
          </ion-label>
        </ion-item>
      </ion-list>
      <app-empty-card icon="ribbon-outline" heading="Não há expertises" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
  styles: `
    .earned {
      color: var(--ion-color-warning);
    }
  `,
})
export class Expertise {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly badges = new PagedList<ExpertiseBadgeTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => this.api.get('/expertiseBadge/list'),
    {
      storageKey: 'expertiseList',
    },
  );

  protected openExpertiseBadge(selectedExpertise: ExpertiseBadgeTO): void {
    void this.navigation.push('ExpertiseDetailPage', { selectedExpertise });
  }
}
