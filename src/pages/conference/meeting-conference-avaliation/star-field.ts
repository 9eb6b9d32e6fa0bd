import { Component, input, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { star, starOutline } from 'ionicons/icons';
import { ui } from '../../../shared/ui';

addIcons({ star, starOutline });

/** A form field for a rating of one to five stars. */
@Component({
  selector: 'app-star-field',
  imports: [ui, TranslatePipe],
  template: `
    <div role="radiogroup" [attr.aria-label]="label() | translate" [attr.aria-readonly]="readonly()">
      @for (count of starCounts; track count) {
        <label>
          <input
            type="radio"
            name="stars"
            class="visually-hidden"
            [value]="count"
            [checked]="value() === count"
            [disabled]="readonly()"
            [attr.aria-label]="count"
            (change)="value.set(count)"
          />
          <ion-icon [name]="count <= value() ? 'star' : 'star-outline'" />
        </label>
      }
    </div>
  `,
  styles: `
    div {
      display: flex;
      justify-content: center;
      padding: 12px;
    }
    label {
      position: relative;
      padding: 6px;
      border-radius: var(--radius-inner);
      cursor: pointer;
    }
    label:has(:disabled) {
      cursor: default;
    }
    label:has(:focus-visible) {
      outline: 2px solid var(--ion-color-primary);
    }
    ion-icon {
      display: block;
      color: var(--ion-color-warning);
      font-size: 2.5rem;
    }
  `,
})
export class StarField implements FormValueControl<number> {
  readonly value = model(1);
  readonly readonly = input(false);
  readonly label = input.required<string>();

  protected readonly starCounts = [1, 2, 3, 4, 5];
}
