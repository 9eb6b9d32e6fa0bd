import { Component, inject, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { caretDown } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import { FormFieldControl } from '../form/field-control';
import { ui } from '../ui';

addIcons({ caretDown });

/** A form field for a city. Tapping the field opens a dialog with a city search. */
@Component({
  selector: 'app-city-field',
  imports: [ui, TranslatePipe],
  template: `
    <ion-input
      fill="outline"
      labelPlacement="stacked"
      [isWrong]="isWrong()"
      [class.required]="required()"
      [required]="required()"
      [readonly]="true"
      [disabled]="disabled()"
      [label]="'Cidade' | translate"
      [placeholder]="'Selecione a Cidade...' | translate"
      [errorText]="displayedErrorText()"
      [value]="value()"
      (click)="chooseCity()"
      (keydown.enter)="$event.preventDefault(); chooseCity()"
      (keydown.space)="$event.preventDefault(); chooseCity()"
    >
      @if (!disabled()) {
        <ion-icon slot="end" name="caret-down" aria-hidden="true" />
      }
    </ion-input>
  `,
  styles: `
    ion-input {
      cursor: pointer;
    }
    /* Looks like the arrow of select fields. */
    ion-icon {
      font-size: 13px;
      color: gray;
    }
  `,
})
export class CityField extends FormFieldControl implements FormValueControl<string> {
  readonly value = model('');

  private readonly navigation = inject(Navigation);

  protected async chooseCity(): Promise<void> {
    if (this.disabled()) return;
    const city: string | undefined = await this.navigation.openModal('ErpUserProfileSelectCity');
    if (city) this.value.set(city);
  }
}
