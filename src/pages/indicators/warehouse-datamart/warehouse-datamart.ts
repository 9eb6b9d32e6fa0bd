import { Component, inject, input, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { barChartOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { ui } from '../../../shared/ui';
import { BarChart } from '../bar-chart';
import type { DashIndicatorTO, DatamartTO } from '../records';
import { getCurrentYear, getMidYearTimestamp, YearPicker } from '../year-picker';

addIcons({ barChartOutline });

/** The indicators of a subject area for one year, each with a chart. */
@Component({
  selector: 'page-warehouse-datamart',
  imports: [ui, BarChart, DetailHeader, EmptyCard, LoadStatus, TranslatePipe, YearPicker],
  template: `
    <app-detail-header [heading]="selectedDatamart().title ?? ''">
      <app-year-picker [(year)]="year" />
    </app-detail-header>
    <ion-content>
      @if (indicators.hasValue()) {
        @for (indicator of indicators.value(); track indicator.id) {
          <section class="card">
            <h2>{{ indicator.title }}</h2>
            @if (indicator.dimension?.values?.length) {
              <app-bar-chart
                [heading]="indicator.title ?? ''"
                [labels]="indicator.dimension?.labels ?? []"
                [series]="[{ dimension: indicator.title, values: indicator.dimension?.values }]"
              />
              <button
                type="button"
                [attr.aria-label]="('Detalhes' | translate) + ': ' + indicator.title"
                (click)="openIndicator(indicator)"
              ></button>
            } @else {
              <p>
                <ion-icon name="bar-chart-outline" aria-hidden="true" />
                {{ 'Indicador sem dados' | translate }}
              </p>
            }
          </section>
        } @empty {
          <app-empty-card icon="bar-chart-outline" heading="Indicadores não cadastrados" />
        }
      } @else {
        <app-load-status [resource]="indicators" shape="article" />
      }
    </ion-content>
  `,
  styles: `
    section {
      position: relative;
      padding: 16px;
    }
    h2 {
      margin: 0 0 12px;
      font-size: 1.0625rem;
      font-weight: 600;
    }
    /* The button covers the whole card, so that a tap anywhere on it opens the details. */
    button {
      position: absolute;
      inset: 0;
      border-radius: var(--radius);
    }
    p {
      display: grid;
      justify-items: center;
      gap: 8px;
      margin: 8px 0;
      color: var(--muted);
    }
    ion-icon {
      font-size: 3rem;
      opacity: 0.35;
    }
  `,
})
export class WarehouseDatamartPage {
  readonly selectedDatamart = input.required<DatamartTO>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly year = signal(getCurrentYear());
  protected readonly indicators = rxResource({
    params: () => ({ id: this.selectedDatamart().id, year: this.year() }),
    stream: ({ params: { id, year } }) =>
      this.api.getList<DashIndicatorTO>(path`/warehouse/datamart/${id}/indicator/chart`, {
        year: getMidYearTimestamp(year),
      }),
  });

  protected openIndicator(selectedIndicator: DashIndicatorTO): void {
    void this.navigation.push('WarehouseIndicatorsPage', { selectedIndicator, year: this.year() });
  }
}
