import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { LocalNumberPipe } from '../../../shared/local-number';
import type { RankingTO } from '../records';

/** A ranking campaign with its title, goal, end date and progress. */
@Component({
  selector: 'app-campaign-summary',
  imports: [LocalNumberPipe, RelativeTimePipe, TranslatePipe],
  template: `
    <div>
      <h3>{{ campaign().title }}</h3>
      @if (campaign().goal; as goal) {
        <p>{{ 'Meta:' | translate }} {{ goal | localNumber }} Quenits</p>
      }
      @if (daysLeft() < 0) {
        <p>{{ 'Campanha Encerrada' | translate }}</p>
      } @else if (campaign().endDate && daysLeft() >= 0) {
        <p class="open">{{ 'Encerra' | translate }} {{ campaign().endDate | relativeTime }}</p>
      }
    </div>
    @if (reachedGoalPercent() >= 0) {
      <strong [class.reached]="reachedGoalPercent() >= 100">{{ reachedGoalPercent() | localNumber }}%</strong>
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
    div {
      min-width: 0;
      overflow-wrap: anywhere;
    }
    h3,
    p {
      margin: 0 0 4px;
    }
    h3 {
      font-size: 1rem;
      font-weight: 600;
    }
    p {
      color: var(--muted);
      font-size: 0.875rem;
    }
    .open {
      color: var(--ion-color-primary);
    }
    strong {
      flex: none;
      color: var(--ion-color-primary);
      font-size: 1.5rem;
      font-variant-numeric: tabular-nums;
    }
    .reached {
      color: var(--ion-color-secondary);
    }
  `,
})
export class CampaignSummary {
  readonly campaign = input.required<RankingTO>();

  /**
   * A missing value becomes `NaN`. Comparisons with `NaN` are always false, so the template doesn't display the value.
   */
  protected readonly daysLeft = computed(() => this.campaign().daysLeft ?? NaN);
  protected readonly reachedGoalPercent = computed(() => this.campaign().percent ?? NaN);
}
