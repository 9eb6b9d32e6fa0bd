import { booleanAttribute, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/**
 * A label with its value below: `<app-fact-row label="Total">12</app-fact-row>`. With `isValueAtEnd`, the value is on
 * the same line as the label.
 */
@Component({
  selector: 'app-fact-row',
  host: { '[class.at-end]': 'isValueAtEnd()' },
  imports: [TranslatePipe],
  template: `
    <span class="label">{{ label() | translate }}</span>
    <span class="value"><ng-content /></span>
  `,
  styles: `
    :host {
      min-width: 0;
      padding: 7px 16px;
    }
    .label {
      display: block;
      margin-bottom: 2px;
      color: var(--muted);
      font-size: 0.8125rem;
    }
    .value {
      display: block;
      min-height: 1.2em;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    :host(.at-end) {
      display: flex;
      grid-column: 1 / -1;
      align-items: end;
      justify-content: space-between;
      gap: 16px;
    }
    :host(.at-end) .label {
      margin: 0;
    }
    :host(.at-end) .value {
      font-variant-numeric: tabular-nums;
      white-space: nowrap;
    }
  `,
})
export class FactRow {
  readonly label = input.required<string>();
  readonly isValueAtEnd = input(false, { transform: booleanAttribute });
}
