import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';
import { retryWhenOnlineOrUserReturns } from './retry-after-return';

/** A small error message with a button to try again, for pages that already display some data. */
@Component({
  selector: 'app-retry-note',
  imports: [ui, TranslatePipe],
  template: `
    {{ phrase() | translate }}
    <ion-button fill="clear" size="small" (click)="retry.emit()">
      {{ 'Tentar novamente' | translate }}
    </ion-button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: 0 8px;
      margin: var(--gap);
      padding: 4px 12px;
      border-radius: var(--radius);
      background: var(--ion-card-background);
      box-shadow: var(--shadow);
      font-size: 0.875rem;
    }
  `,
  host: { role: 'status' },
})
export class RetryNote {
  readonly phrase = input.required<string>();
  readonly retry = output();

  constructor() {
    retryWhenOnlineOrUserReturns(this.retry);
  }
}
