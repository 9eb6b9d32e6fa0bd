import { Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** A button in the tab bar. Ionic's own tab button does not support the keyboard. */
@Component({
  selector: 'ion-tab-button',
  imports: [IonBadge, IonIcon, TranslatePipe],
  template: `
    <button
      type="button"
      role="tab"
      [attr.aria-selected]="selected()"
      [tabIndex]="selected() ? 0 : -1"
      [disabled]="disabled()"
    >
      <ion-icon [name]="icon()" aria-hidden="true" />
      <span>{{ heading() | translate }}</span>
      @if (badge() !== undefined) {
        <ion-badge class="count">{{ badge() }}</ion-badge>
      }
    </button>
  `,
  styles: `
    :host {
      flex: 1;
      min-width: min-content;
      max-width: max(168px, 16ch);
    }
    button {
      display: grid;
      grid-template-rows: minmax(1.1lh, auto);
      align-content: start;
      justify-items: center;
      gap: 3px;
      width: 100%;
      height: 100%;
      padding: 8px 2px 6px;
      color: var(--muted);
      font-size: 0.75rem;
      line-height: 1.15;
    }
    button:disabled {
      opacity: 0.4;
      cursor: default;
    }
    [aria-selected='true'] {
      color: var(--ion-color-primary);
      -webkit-text-stroke: 0.4px;
    }
    ion-icon {
      font-size: 1.375rem;
    }
    /* The icon and the badge share a grid row, so that a large badge can't cover the title. */
    ion-icon,
    ion-badge {
      grid-area: 1 / 1;
    }
    ion-badge {
      place-self: start;
      margin: -5px 0 0 calc(50% + 0.6rem);
    }
  `,
})
export class TabButton {
  readonly heading = input.required<string>();
  readonly icon = input.required<string>();
  readonly selected = input(false);
  readonly disabled = input(false);
  readonly badge = input<number>();
}
