import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** One fact of a record in a card: what it is, and the value put inside. A long value goes below its label. */
@Component({
  selector: 'app-fact-row',
  imports: [TranslatePipe],
  template: `
    <span class="label">{{ label() | translate }}</span>
    <span class="value"><ng-content /></span>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 2px 16px;
      min-height: 48px;
      padding: 8px 16px;
      box-sizing: border-box;
      border-bottom: 1px solid var(--ion-border-color);
    }
    :host(:last-child) {
      border-bottom: 0;
    }
    .label {
      color: var(--muted);
      font-size: 0.9rem;
    }
    .value {
      min-width: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class FactRow {
  readonly label = input.required<string>();
}
