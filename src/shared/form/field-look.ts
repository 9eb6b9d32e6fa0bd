import { Directive, effect, ElementRef, inject, input } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import type {} from '@ionic/core';
import { Messages } from '../../services/messages';
import { injectErrorText } from './error-text';

const isSelect = (field: HTMLElement): field is HTMLIonSelectElement => field.localName === 'ion-select';

/** The framework's own name for it is English. Keys empty a field without it: they go on to the next one. */
async function nameClearButton(field: HTMLIonInputElement, name: string): Promise<void> {
  await field.getInputElement();
  const button = field.querySelector('.input-clear-icon');
  button?.setAttribute('aria-label', name);
  button?.setAttribute('tabindex', '-1');
}

/**
 * The framework's fields as all forms show them. Label and placeholder are phrases; what is wrong is said in the
 * words of the form's rules.
 */
@Directive({ selector: 'ion-input[formField], ion-select[formField], ion-textarea[formField]' })
export class FieldLook {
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
    // Host bindings reach only what the element itself declares.
    effect(() => {
      const state = field.state();
      // Before it is shown, it would take some room already.
      host.errorText = state.dirty() ? errorText(state.errors()) : '';
      host.label = messages.translate(this.label());
      host.placeholder = messages.translate(this.placeholder());
      if (isSelect(host)) host.cancelText = messages.translate('Cancelar');
      else void nameClearButton(host, messages.translate('Limpar'));
    });
  }
}
