import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { RelativeTimePipe } from '../../../shared/relative-time';
import type { RankingTO } from '../records';

/** A campaign's name and goal, when it ends, and how much of the goal is reached. */
@Component({
  selector: 'app-campaign-summary',
  imports: [RelativeTimePipe, TranslatePipe],
  template: `
    <div>
      <h3>{{ campaign().title }}</h3>
      <p>{{ 'Meta:' | translate }} {{ campaign().goal }} Quenits</p>
      @if ((campaign().daysLeft ?? -1) >= 0) {
        <p class="open">{{ 'Encerra' | translate }} {{ campaign().endDate | relativeTime }}</p>
      } @else if (campaign().daysLeft !== undefined) {
        <p>{{ 'Campanha Encerrada' | translate }}</p>
      }
    </div>
    @if (campaign().percent !== undefined) {
      <strong [class.reached]="campaign().percent! >= 100">{{ campaign().percent }}%</strong>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 16px;
      width: 100%;
      padding-block: 12px;
    }
    h3,
    p {
      margin: 0 0 4px;
    }
    h3 {
      font-size: 16px;
      font-weight: 600;
    }
    p {
      color: var(--ion-color-medium-shade);
      font-size: 14px;
    }
    .open {
      color: var(--ion-color-primary);
    }
    strong {
      color: var(--ion-color-primary);
      font-size: 24px;
      font-variant-numeric: tabular-nums;
    }
    .reached {
      color: var(--ion-color-secondary);
    }
  `,
})
export class CampaignSummary {
  readonly campaign = input.required<RankingTO>();
}
