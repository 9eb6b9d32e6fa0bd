import { Component, input, model } from '@angular/core';
import type { FormCheckboxControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';

/** A form's switch with a label, and with an icon for its state. */
@Component({
  selector: 'app-toggle-field',
  imports: [ui, TranslatePipe],
  template: `
    <ion-item lines="none">
      @if (icon(); as icon) {
        <ion-icon
          slot="start"
          aria-hidden="true"
          [name]="checked() ? icon : offIcon() || icon"
          [color]="checked() ? 'secondary' : offIcon() ? 'danger' : 'medium'"
        />
      }
      <ion-toggle
        [checked]="checked()"
        [disabled]="disabled()"
        (ionChange)="checked.set($event.detail.checked)"
      >
        {{ label() | translate }}
      </ion-toggle>
    </ion-item>
  `,
})
export class ToggleField implements FormCheckboxControl {
  readonly checked = model(false);
  readonly disabled = input(false);
  readonly label = input.required<string>();
  /** Names of icons. The page registers them with `addIcons`. */
  readonly icon = input('');
  readonly offIcon = input('');
}
