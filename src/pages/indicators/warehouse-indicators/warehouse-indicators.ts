import { Component, computed, inject, input, model } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { barChartOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Api, path } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { ui } from '../../../shared/ui';
import { BarChart } from '../bar-chart';
import type { DashDimensionTO, DashIndicatorTO, IndicatorAnalyticTO } from '../records';
import { getCurrentYear, getMidYearTimestamp, YearPicker } from '../year-picker';

addIcons({ barChartOutline });

/** An indicator for one year: a chart, and a table with the detailed figures. */
@Component({
  selector: 'page-warehouse-indicators',
  imports: [ui, BarChart, DetailHeader, EmptyCard, LoadStatus, YearPicker],
  template: `
    <app-detail-header heading="Detalhes">
      <app-year-picker [(year)]="year" />
    </app-detail-header>
    <ion-content>
      <h2>{{ selectedIndicator().title }}</h2>
      @if (series.hasValue()) {
        @if (series.value().length) {
          <section class="card">
            <app-bar-chart
              showsFigures
              [heading]="selectedIndicator().title ?? ''"
              [labels]="chartLabels()"
              [series]="series.value()"
            />
          </section>
        } @else {
          <app-empty-card icon="bar-chart-outline" heading="Indicador sem dados" />
        }
      } @else {
        <app-load-status [resource]="series" shape="article" />
      }
      @if (detailedFigures.hasValue()) {
        @let grid = detailedFigures.value();
        <section class="card grid">
          <table>
            <thead>
              <tr>
                <td></td>
                @for (column of grid.listDashDimensionTO; track $index) {
                  <th scope="col">{{ column.dimension }}</th>
                }
              </tr>
            </thead>
            <tbody>
              @for (row of grid.analyticInformations; track $index) {
                <tr>
                  @for (cell of row.informations; track $index) {
                    <td>{{ cell }}</td>
                  }
                </tr>
              }
            </tbody>
          </table>
        </section>
      } @else {
        <app-load-status [resource]="detailedFigures" />
      }
    </ion-content>
  `,
  styles: `
    h2 {
      margin: 16px;
      font-size: 1.125rem;
      font-weight: 650;
      text-align: center;
    }
    app-bar-chart {
      --height: 300px;

      padding: 16px;
    }
    .grid {
      overflow-x: auto;
    }
    table {
      display: block;
      width: max-content;
      min-width: 100%;
    }
    :is(thead, tbody) {
      display: block;
    }
    /* Each row arranges its own cells, because rows may have different numbers of cells. */
    tr {
      display: flex;
    }
    :is(th, td) {
      flex: 1 0 5em;
      padding: 10px 12px;
      border-top: 1px solid var(--ion-border-color);
      text-align: center;
    }
    thead {
      background: var(--ion-color-light);
    }
  `,
})
export class WarehouseIndicatorsPage {
  readonly selectedIndicator = input.required<DashIndicatorTO>();
  readonly year = model(getCurrentYear());

  private readonly api = inject(Api);

  private readonly indicatorIdAndYear = computed(() => ({
    id: this.selectedIndicator().id,
    year: this.year(),
  }));

  protected readonly series = rxResource({
    params: () => this.indicatorIdAndYear(),
    stream: ({ params: { id, year } }) =>
      this.api
        .get<{ listDashDimensionTO?: DashDimensionTO[] } | null>(
          path`/warehouse/datamart/indicator/${id}/dimension/list`,
          { year: getMidYearTimestamp(year) },
        )
        .pipe(map((response) => response?.listDashDimensionTO ?? [])),
  });
  /** All series have the same labels, so the labels of the last series are used. */
  protected readonly chartLabels = computed(() =>
    this.series.hasValue() ? (this.series.value().at(-1)?.labels ?? []) : [],
  );
  protected readonly detailedFigures = rxResource({
    params: () => this.indicatorIdAndYear(),
    stream: ({ params: { id, year } }) =>
      this.api
        .get<IndicatorAnalyticTO | null>(path`/warehouse/datamart/indicator/${id}/analytic`, {
          year: getMidYearTimestamp(year),
        })
        .pipe(map((grid) => grid ?? {})),
  });
}
