import { afterRenderEffect, Component, ElementRef, inject, input, viewChild } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Chart, type ChartConfiguration } from 'chart.js/auto';

/** Each well apart from its neighbours, and from the white behind it. */
const colours = ['#2a52be', '#c77700', '#0b7a75', '#a23b72', '#6b7280', '#7c5cd6'];

/** The colour of the bars or the slice with this index; where there are many, the later ones are paler. */
export const colourAt = (index: number): string =>
  colours[index % colours.length] + (['', 'a6'][Math.floor(index / colours.length)] ?? '59');

/** A chart, drawn anew when what it shows changes. It fills the box that it stands in. */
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
  /** What it shows, for those who can't see it. */
  readonly label = input.required<string>();

  private readonly texts = inject(TranslateService);
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  constructor() {
    afterRenderEffect((onCleanup) => {
      const canvas = this.canvas().nativeElement;
      // Enlarged letters are large in here, too.
      const { fontFamily: family, fontSize } = getComputedStyle(canvas);
      Object.assign(Chart.defaults.font, { family, size: parseFloat(fontSize) });
      const chart = new Chart(canvas, {
        ...this.chart(),
        options: {
          locale: this.texts.currentLang() ?? undefined,
          maintainAspectRatio: false,
          ...this.chart().options,
        },
      });
      onCleanup(() => chart.destroy());
    });
  }
}
