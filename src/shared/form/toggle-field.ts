import { Component, input, model } from '@angular/core';
import type { FormCheckboxControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';

/** A switch of a form in a row of its own, with an icon that says how it stands. */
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
  /** Names of icons, which the form registers. */
  readonly icon = input('');
  readonly offIcon = input('');
}
