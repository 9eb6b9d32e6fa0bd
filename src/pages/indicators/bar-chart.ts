import { booleanAttribute, Component, computed, input } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import { ChartView, getChartColour } from '../../shared/chart';
import { LocalNumberPipe } from '../../shared/local-number';
import type { DashDimensionTO } from './records';

/** A bar chart and a table with the same figures. Only screen readers read the table, unless `showsFigures` is true. */
@Component({
  selector: 'app-bar-chart',
  imports: [ChartView, LocalNumberPipe],
  template: `
    <div class="chart"><app-chart [chart]="chartConfiguration()" [label]="heading()" /></div>
    <div class="figures" [class.visually-hidden]="!showsFigures()">
      <table>
        <caption class="visually-hidden">
          {{
            heading()
          }}
        </caption>
        <thead>
          <tr>
            <td></td>
            @for (item of series(); track $index) {
              <th scope="col">{{ item.dimension }}</th>
            }
          </tr>
        </thead>
        <tbody>
          @for (label of labels(); track $index; let row = $index) {
            <tr>
              <th scope="row">{{ label }}</th>
              @for (item of series(); track $index) {
                <td>{{ item.values?.[row] | localNumber }}</td>
              }
            </tr>
          }
        </tbody>
      </table>
    </div>
  `,
  styles: `
    :host {
      display: block;
      position: relative;
    }
    .chart {
      height: var(--height, 200px);
    }
    .figures:not(.visually-hidden) {
      margin-top: 16px;
      overflow-x: auto;
    }
    table {
      width: 100%;
      border-collapse: collapse;
      font-variant-numeric: tabular-nums;
    }
    :is(th, td) {
      padding: 10px 8px;
      border-top: 1px solid var(--ion-border-color);
      text-align: end;
    }
    th {
      font-weight: 600;
    }
    th:first-child {
      text-align: start;
    }
    thead :is(th, td) {
      border: 0;
      color: var(--muted);
      font-size: 0.875rem;
    }
  `,
})
export class BarChart {
  readonly heading = input.required<string>();
  /** The text below each group of bars, from left to right. */
  readonly labels = input.required<readonly string[]>();
  readonly series = input.required<readonly DashDimensionTO[]>();
  readonly showsFigures = input(false, { transform: booleanAttribute });

  protected readonly chartConfiguration = computed<ChartConfiguration>(() => ({
    type: 'bar',
    data: {
      labels: [...this.labels()],
      datasets: this.series().map(({ dimension, values }, index) => ({
        label: dimension ?? '',
        data: values ?? [],
        backgroundColor: getChartColour(index),
        borderRadius: 4,
        // In January, the only bar would otherwise fill the chart.
        maxBarThickness: 56,
      })),
    },
    options: {
      // Single bars are too narrow to tap, so a tap shows the values of all bars in the group.
      interaction: { mode: 'index', intersect: false },
      plugins: { legend: { display: this.showsFigures(), position: 'bottom' } },
      scales: { x: { grid: { display: false } }, y: { beginAtZero: true, ticks: { maxTicksLimit: 5 } } },
    },
  }));
}
