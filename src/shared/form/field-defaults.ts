import { Directive, effect, ElementRef, inject, input } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import type {} from '@ionic/core';
import { Messages } from '../../services/messages';
import { injectErrorText } from './error-text';

const isSelect = (field: HTMLElement): field is HTMLIonSelectElement => field.localName === 'ion-select';

/**
 * Translates the label of Ionic's clear button. The Tab key skips the button, because keys can clear the field
 * themselves.
 */
async function nameClearButton(field: HTMLIonInputElement, name: string): Promise<void> {
  await field.getInputElement();
  const button = field.querySelector('.input-clear-icon');
  button?.setAttribute('aria-label', name);
  button?.setAttribute('tabindex', '-1');
}

/** Gives Ionic's fields the look that they have in all forms, and translates their labels, placeholders and errors. */
@Directive({ selector: 'ion-input[formField], ion-select[formField], ion-textarea[formField]' })
export class FieldDefaults {
  readonly label = input('');
  readonly placeholder = input('Digite...');

  constructor() {
    const field = inject<FormField<unknown>>(FormField);
    const messages = inject(Messages);
    const errorText = injectErrorText();
    const host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;
    host.fill = 'outline';
    host.labelPlacement = 'stacked';
    if (isSelect(host)) host.interface = 'popover';
    // Set directly, because host bindings can't set the inputs of the Ionic component on the same element.
    effect(() => {
      const state = field.state();
      // An error text takes up space as soon as it is set, even while it is hidden.
      host.errorText = state.dirty() ? errorText(state.errors()) : '';
      host.label = messages.translate(this.label());
      host.placeholder = messages.translate(this.placeholder());
      if (isSelect(host)) host.cancelText = messages.translate('Cancelar');
      else void nameClearButton(host, messages.translate('Limpar'));
    });
  }
}
