import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';

/** A text in a report, with its heading and date. */
@Component({
  selector: 'app-report-text',
  imports: [ui, LocalDatePipe, SpanHtml, TranslatePipe],
  template: `
    <ion-list-header>
      <ion-label>{{ heading() | translate }}</ion-label>
      <time>{{ date() | localDate: 'dayTime' }}</time>
    </ion-list-header>
    <section class="card"><spanHTML [code]="text()" /></section>
  `,
  styles: `
    ion-list-header {
      flex-wrap: wrap;
      padding-inline-end: 16px;
    }
    ion-label {
      flex: 1 0 auto;
      max-width: 100%;
    }
    time {
      color: var(--muted);
      font-size: 0.85rem;
      font-weight: 400;
    }
    section {
      padding: 16px;
      line-height: 1.5;
    }
  `,
})
export class ReportText {
  readonly heading = input.required<string>();
  readonly date = input<string | number>();
  readonly text = input<string>();
}
