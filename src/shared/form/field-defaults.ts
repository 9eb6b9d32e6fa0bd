import { Directive, effect, ElementRef, inject, input } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import type {} from '@ionic/core';
import { hasPhysicalKeyboard } from '../../platform/keyboard';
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

/**
 * Ionic turns off the keyboard's help with writing: capital letters, suggestions, corrections and the spelling check.
 * This function turns it on again for texts: in fields with several lines, and in those with the attribute
 * `spellcheck`. Names, numbers and codes only get a capital letter at the beginning.
 */
function turnOnWritingAids(field: HTMLIonInputElement | HTMLIonTextareaElement): void {
  // E-mail addresses, passwords and phone numbers are in fields with a `type`.
  if (!field.hasAttribute('autocapitalize') && !field.hasAttribute('type'))
    field.autocapitalize = 'sentences';
  if (field.localName === 'ion-textarea') field.spellcheck = true;
  else if (field.hasAttribute('spellcheck')) {
    (field as HTMLIonInputElement).autocorrect = true;
    // Android's keyboard makes suggestions only with this value. On desktop, the browser would list earlier titles.
    if (!field.hasAttribute('autocomplete') && !hasPhysicalKeyboard())
      (field as HTMLIonInputElement).autocomplete = 'on';
  }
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
    else turnOnWritingAids(host);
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
