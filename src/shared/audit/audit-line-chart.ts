import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ChartConfiguration, Scale } from 'chart.js';
import { toYearMonthDay } from '../../records/day';
import type { AuditPointTO } from '../../records/records';
import { ChartView } from '../chart';
import { LocalDatePipe } from '../dates/local-date';

/** Puts the year on a second line, because the whole date is too wide for narrow phones. */
function putYearOnSecondLine(this: Scale, index: string | number): string[] {
  return this.getLabelForValue(Number(index))
    .replace(/ ((de )?\d+)$/, '\n$1')
    .split('\n');
}

/** A line chart that shows how often an article was read each day. */
@Component({
  selector: 'app-audit-line-chart',
  imports: [ChartView, TranslatePipe],
  providers: [LocalDatePipe],
  template: `
    @if (points().length) {
      <app-chart [chart]="chartConfiguration()" [label]="'Leituras' | translate" />
    }
  `,
  styles: ':host { display: block; height: 200px }',
})
export class AuditLineChart {
  readonly points = input.required<readonly AuditPointTO[]>();
  private readonly datePipe = inject(LocalDatePipe);

  protected readonly chartConfiguration = computed<ChartConfiguration>(() => ({
    type: 'line',
    data: {
      labels: this.points().map(({ date }) => this.datePipe.transform(toYearMonthDay(date), 'longDate')),
      datasets: [
        {
          label: 'Leituras',
          data: this.points().map(({ count }) => count),
          borderColor: '#2a52be',
          backgroundColor: 'rgb(42 82 190 / 12%)',
          fill: true,
          tension: 0.3,
        },
      ],
    },
    options: {
      scales: {
        // If there is only one day, its point is drawn in the middle of the chart.
        x: {
          grid: { display: false },
          ticks: { maxRotation: 0, callback: putYearOnSecondLine },
          offset: this.points().length === 1,
        },
        y: { beginAtZero: true, min: 0, ticks: { stepSize: 20 } },
      },
    },
  }));
}
