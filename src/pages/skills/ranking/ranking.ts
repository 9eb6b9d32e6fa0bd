import { Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { helpCircleOutline, trophyOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { RankingTO, RankUserTO } from '../records';
import { CampaignSummary } from './campaign-summary';
import { RankRow } from './rank-row';

addIcons({ helpCircleOutline, trophyOutline });

/** The ranking of all users by points, and the list of ranking campaigns. */
@Component({
  selector: 'page-ranking',
  imports: [ui, CampaignSummary, EmptyCard, ListContent, RankRow, SegmentHeader, TranslatePipe],
  template: `
    <app-segment-header heading="Ranking" [(range)]="range">
      <ion-segment-button value="general">{{ 'Geral' | translate }}</ion-segment-button>
      <ion-segment-button value="campains">{{ 'Campanhas' | translate }}</ion-segment-button>
      <ion-button [attr.aria-label]="'Regras de Pontuação' | translate" (click)="openRankingRules()">
        <ion-icon slot="icon-only" name="help-circle-outline" />
      </ion-button>
    </app-segment-header>
    <app-list-content [list]="displayedUsersOrCampaigns()">
      <ion-list class="card">
        @if (range() === 'general') {
          <app-rank-row *row="let ranked of rankedUsers" [rankedUser]="ranked" />
        } @else {
          <ion-item
            *row="let campaign of campaigns"
            button
            lines="inset"
            [detail]="false"
            (click)="openRankingCampaign(campaign)"
          >
            <app-campaign-summary [campaign]="campaign" />
          </ion-item>
        }
      </ion-list>
      <app-empty-card
        icon="trophy-outline"
        [heading]="range() === 'general' ? 'Ninguém pontuou ainda' : 'Não há campanhas'"
      />
    </app-list-content>
  `,
})
export class Ranking {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  /** The selected list: the ranking of all users, or the ranking campaigns. */
  protected readonly range = signal<'general' | 'campains'>('general');
  protected readonly rankedUsers = new PagedList<RankUserTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/ranking/geral'),
  );
  protected readonly campaigns = new PagedList<RankingTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/ranking/list'),
  );
  protected readonly displayedUsersOrCampaigns = computed(() =>
    this.range() === 'general' ? this.rankedUsers : this.campaigns,
  );

  protected openRankingCampaign(selectedRanking: RankingTO): void {
    void this.navigation.push('RankingDetailPage', { selectedRanking });
  }

  protected openRankingRules(): void {
    void this.navigation.openModal('RankingRulesPage');
  }
}
