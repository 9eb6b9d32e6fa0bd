import { Component, computed, inject, input, model, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Organisation } from '../../services/organisation';
import { retryUntilAcceptedOrRejected } from '../../services/server/request-retries';
import { ui } from '../ui';
import { FormFieldControl } from './field-control';

const template = `
  <ion-select
    fill="outline"
    labelPlacement="stacked"
    interface="popover"
    [isWrong]="isWrong()"
    [class.required]="required()"
    [label]="label() | translate"
    [placeholder]="placeholder() | translate"
    [disabled]="disabled()"
    [errorText]="displayedErrorText()"
    [value]="value()"
    (ionChange)="value.set($event.detail.value)"
  >
    @for (option of options(); track option) {
      <ion-select-option [value]="option">{{ option }}</ion-select-option>
    }
  </ion-select>
`;

/** A select field whose options are texts. */
@Component({ selector: 'app-choice-field', imports: [ui, TranslatePipe], template })
export class ChoiceField extends FormFieldControl implements FormValueControl<string> {
  readonly value = model('');
  readonly label = input('');
  readonly placeholder = input('Selecione...');
  readonly choices = input<readonly string[]>([]);

  protected readonly allChoices: Signal<readonly string[]> = this.choices;
  /** All choices. A stored value that is not among the choices is added, so that the field can display it. */
  protected readonly options = computed(() => {
    const [value, all] = [this.value(), this.allChoices()];
    return !value || all.includes(value) ? all : [value, ...all];
  });
}

/** A select field for a Brazilian state, stored as its abbreviation. */
@Component({ selector: 'app-state-field', imports: [ui, TranslatePipe], template })
export class StateField extends ChoiceField {
  override readonly label = input('UF');
  override readonly placeholder = input('Escolha a UF...');

  protected override readonly allChoices = toSignal(
    inject(Organisation).getStatesAbbreviation().pipe(retryUntilAcceptedOrRejected<string[]>([])),
    { initialValue: [] },
  );
}
