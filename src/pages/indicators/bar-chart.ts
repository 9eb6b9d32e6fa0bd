import { booleanAttribute, Component, computed, input } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import { ChartView, colourAt } from '../../shared/chart';
import { LocalNumberPipe } from '../../shared/local-number';
import type { DashDimensionTO } from './records';

/** Series side by side in bars, and the same figures as a table: read aloud only, unless it is `showsFigures`. */
@Component({
  selector: 'app-bar-chart',
  imports: [ChartView, LocalNumberPipe],
  template: `
    <div class="chart"><app-chart [chart]="chart()" [label]="heading()" /></div>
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
            @for (one of series(); track $index) {
              <th scope="col">{{ one.dimension }}</th>
            }
          </tr>
        </thead>
        <tbody>
          @for (label of labels(); track $index; let row = $index) {
            <tr>
              <th scope="row">{{ label }}</th>
              @for (one of series(); track $index) {
                <td>{{ one.values?.[row] | localNumber }}</td>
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
  /** What the bars stand for, from left to right. */
  readonly labels = input.required<readonly string[]>();
  readonly series = input.required<readonly DashDimensionTO[]>();
  readonly showsFigures = input(false, { transform: booleanAttribute });

  protected readonly chart = computed<ChartConfiguration>(() => ({
    type: 'bar',
    data: {
      labels: [...this.labels()],
      datasets: this.series().map(({ dimension, values }, index) => ({
        label: dimension ?? '',
        data: values ?? [],
        backgroundColor: colourAt(index),
        borderRadius: 4,
      })),
    },
    options: {
      // A finger does not hit a single bar: it reads all that stand above it.
      interaction: { mode: 'index', intersect: false },
      plugins: { legend: { display: this.showsFigures(), position: 'bottom' } },
      scales: { x: { grid: { display: false } }, y: { beginAtZero: true, ticks: { maxTicksLimit: 5 } } },
    },
  }));
}
