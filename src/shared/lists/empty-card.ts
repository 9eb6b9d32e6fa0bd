import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';

/** A card with an icon and a heading, for an empty list or an error. Buttons and explanations can be added inside. */
@Component({
  selector: 'app-empty-card',
  imports: [ui, TranslatePipe],
  template: `
    <h2>{{ heading() | translate }}</h2>
    <ion-icon [name]="icon()" aria-hidden="true" />
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      gap: 12px;
      margin: var(--gap);
      padding: 32px 24px;
      border-radius: var(--radius);
      background: var(--ion-card-background);
      box-shadow: var(--shadow);
      color: var(--muted);
      text-align: center;
    }
    /* Inside another card, this card has no background of its own. */
    :host-context(.card) {
      margin: 0;
      background: none;
      box-shadow: none;
    }
    h2 {
      margin: 0;
      font-size: 1.125rem;
    }
    ion-icon {
      font-size: 4.5rem;
      opacity: 0.35;
    }
  `,
})
export class EmptyCard {
  readonly icon = input.required<string>();
  readonly heading = input.required<string>();
}
