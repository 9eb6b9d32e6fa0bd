import { afterRenderEffect, Component, ElementRef, inject, input, viewChild } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Chart, type ChartConfiguration } from 'chart.js/auto';

/** These colours are easy to distinguish from each other and from the white background. */
const chartColours = ['#2a52be', '#c77700', '#0b7a75', '#a23b72', '#6b7280', '#7c5cd6'];

/** Returns the colour of a bar or slice. If there are more slices than colours, the colours repeat in paler shades. */
export const getChartColour = (index: number): string =>
  chartColours[index % chartColours.length] + (['', 'a6'][Math.floor(index / chartColours.length)] ?? '59');

/** A chart that fills its parent element. The chart is drawn again when its data changes. */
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
      // Adapts the chart's text to the text size that the user has chosen.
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
