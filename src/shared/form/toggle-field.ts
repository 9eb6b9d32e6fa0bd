import { Component, input, model } from '@angular/core';
import type { FormCheckboxControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';

/** A switch with a label, and with an icon that shows whether the switch is on. */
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
  /** The icon while the switch is on. The page registers both icons with `addIcons`. */
  readonly icon = input('');
  readonly offIcon = input('');
}
