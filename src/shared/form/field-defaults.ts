import { Directive, effect, ElementRef, inject, input } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import type {} from '@ionic/core';
import { Messages } from '../../services/overlays/messages';
import { injectErrorTranslator } from './error-text';

const isIonicSelect = (field: HTMLElement): field is HTMLIonSelectElement => field.localName === 'ion-select';

/**
 * Translates the label of the button that clears a field. The Tab key skips the button, because keyboard users can
 * delete the text themselves.
 */
async function translateClearButtonLabel(field: HTMLIonInputElement, name: string): Promise<void> {
  await field.getInputElement();
  const button = field.querySelector('.input-clear-icon');
  button?.setAttribute('aria-label', name);
  button?.setAttribute('tabindex', '-1');
}

/** Gives Ionic's fields the same look in all forms, and translates their labels, placeholders and errors. */
@Directive({ selector: 'ion-input[formField], ion-select[formField], ion-textarea[formField]' })
export class FieldDefaults {
  readonly label = input('');
  readonly placeholder = input('Digite...');

  constructor() {
    const field = inject<FormField<unknown>>(FormField);
    const messages = inject(Messages);
    const errorText = injectErrorTranslator();
    const host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;
    host.fill = 'outline';
    host.labelPlacement = 'stacked';
    if (isIonicSelect(host)) host.interface = 'popover';
    // Sets the properties in code, because host bindings can't set inputs of an Ionic component.
    effect(() => {
      const state = field.state();
      // An error text takes up space even while it is hidden, so it is set only for edited fields.
      host.errorText = state.dirty() ? errorText(state.errors()) : '';
      host.label = messages.translate(this.label());
      host.placeholder = messages.translate(this.placeholder());
      if (isIonicSelect(host)) host.cancelText = messages.translate('Cancelar');
      else void translateClearButtonLabel(host, messages.translate('Limpar'));
    });
  }
}
