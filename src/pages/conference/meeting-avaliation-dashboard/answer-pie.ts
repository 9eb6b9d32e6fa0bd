import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import { ChartView } from '../../../shared/chart';
import { LocalNumberPipe } from '../../../shared/local-number';
import { ui } from '../../../shared/ui';
import type { AvaliationChartPointTO } from '../records';

const answerColours = ['rgb(247, 70, 74)', 'rgb(90, 211, 209)', 'rgb(255, 200, 112)', 'rgb(168, 179, 197)'];
const detailColours = ['rgb(254, 100, 71)', 'rgb(89, 210, 134)', 'rgb(255, 246, 143)', 'rgb(4, 112, 177)'];

/** A pie chart that shows how often each answer was given. A list below explains the colours. */
@Component({
  selector: 'app-answer-pie',
  imports: [ui, ChartView, LocalNumberPipe],
  template: `
    <div class="pie"><app-chart [chart]="pieChartConfiguration()" [label]="label()" /></div>
    @for (point of points(); track point.title; let i = $index) {
      <ion-item [button]="!showsDetails()" [detail]="false" (click)="answerTapped.emit(point.title)">
        <i slot="start" [style.background]="getSliceColour(i)"></i>
        <ion-label class="ion-text-wrap">{{ point.title }}</ion-label>
        <strong slot="end">{{ point.count | localNumber }}</strong>
      </ion-item>
    }
  `,
  styles: `
    .pie {
      height: 240px;
      padding: 16px;
    }
    i {
      width: 16px;
      height: 16px;
      border-radius: 4px;
    }
  `,
})
export class AnswerPie {
  readonly points = input.required<readonly AvaliationChartPointTO[]>();
  readonly label = input.required<string>();
  /** True for a chart of detailed answers, which can't be tapped and has other colours. */
  readonly showsDetails = input(false, { transform: booleanAttribute });
  readonly answerTapped = output<string>();

  protected readonly pieChartConfiguration = computed((): ChartConfiguration => ({
    type: 'pie',
    data: {
      labels: this.points().map(({ title }) => title),
      datasets: [
        {
          data: this.points().map(({ count }) => count),
          // A single slice would have a white line.
          borderWidth: this.points().length > 1 ? 2 : 0,
          backgroundColor: this.points().map((_, i) => this.getSliceColour(i)),
        },
      ],
    },
    options: {
      plugins: { legend: { display: false } },
      onClick: (_event, slices) => {
        const point = slices.length ? this.points().at(slices[0].index) : undefined;
        if (point && !this.showsDetails()) this.answerTapped.emit(point.title);
      },
    },
  }));

  protected getSliceColour(index: number): string {
    const colours = this.showsDetails()
      ? [...detailColours, ...answerColours]
      : [...answerColours, ...detailColours];
    return colours[index % colours.length];
  }
}
