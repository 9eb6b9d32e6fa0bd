import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ui } from '../../../shared/ui';
import { CampaignSummary } from '../ranking/campaign-summary';
import { RankRow } from '../ranking/rank-row';
import type { RankingTO } from '../records';

/** A ranking campaign, with the rank of the signed-in user and the ten best users. */
@Component({
  selector: 'page-ranking-detail',
  imports: [ui, CampaignSummary, DetailHeader, DetailStatus, RankRow, TranslatePipe],
  template: `
    <app-detail-header heading="Detalhes" />
    <ion-content>
      <ion-refresher slot="fixed" (ionRefresh)="detail.reload($event.target)">
        <ion-refresher-content refreshingSpinner="crescent" />
      </ion-refresher>
      @if (detail.content(); as campaign) {
        <section class="card"><app-campaign-summary [campaign]="campaign" /></section>
      }
      <app-detail-status
        [detail]="detail"
        notFoundHeading="Esta campanha não existe mais"
        icon="trophy-outline"
      />
      @if (detail.record(); as campaign) {
        @if (positionOfSignedInUser(); as own) {
          <ion-list-header>{{ 'Sua Posição' | translate }}</ion-list-header>
          <div class="card">
            <app-rank-row [rankedUser]="own" />
          </div>
        }
        <ion-list class="card">
          @for (ranked of campaign.rankCampaignUsers; track $index) {
            <app-rank-row [rankedUser]="ranked" />
          }
        </ion-list>
      }
    </ion-content>
  `,
  styles: 'section { padding: 0 16px }',
})
export class RankingDetailPage {
  readonly selectedRanking = input.required<RankingTO>();
  private readonly api = inject(Api);

  protected readonly detail = new Detail<RankingTO>({
    id: () => this.selectedRanking().id,
    initialRecord: () => this.selectedRanking(),
    load: (id) => this.api.get(path`/ranking/${id}`, { sizeRankUsers: 10 }),
  });
  /** The signed-in user's rank and score, in the same format as those of the other users. */
  protected readonly positionOfSignedInUser = computed(() => {
    const own = this.detail.record()?.selectedUser;
    return own && { ...own, rank: own.rank?.rank };
  });
}
