import { afterRenderEffect, Component, ElementRef, inject, input, viewChild } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Chart, type ChartConfiguration } from 'chart.js/auto';

/** These colours are easy to distinguish from each other and from the white background. */
const chartColours = ['#2a52be', '#c77700', '#0b7a75', '#a23b72', '#6b7280', '#7c5cd6'];

/** Returns the colour of the bar or slice with this index. After the last colour, they begin again, but paler. */
export const getChartColour = (index: number): string =>
  chartColours[index % chartColours.length] + (['', 'a6'][Math.floor(index / chartColours.length)] ?? '59');

/** Draws a chart, and draws it again when its data change. The chart fills its parent element. */
@Component({
  selector: 'app-chart',
  template: '<canvas #canvas role="img" [attr.aria-label]="label()"></canvas>',
  styles: `
    :host {
      display: block;
      position: relative;
      height: 100%;
    }
    canvas {
      font-size: 0.75rem;
    }
  `,
})
export class ChartView {
  readonly chart = input.required<ChartConfiguration>();
  /** Describes the chart for screen readers. */
  readonly label = input.required<string>();

  private readonly translations = inject(TranslateService);
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  constructor() {
    afterRenderEffect((onCleanup) => {
      const canvas = this.canvas().nativeElement;
      // If the user has chosen a larger text size, the chart uses it, too.
      const { fontFamily: family, fontSize } = getComputedStyle(canvas);
      Object.assign(Chart.defaults.font, { family, size: parseFloat(fontSize) });
      const chart = new Chart(canvas, {
        ...this.chart(),
        options: {
          locale: this.translations.currentLang() ?? undefined,
          maintainAspectRatio: false,
          ...this.chart().options,
        },
      });
      onCleanup(() => chart.destroy());
    });
  }
}
