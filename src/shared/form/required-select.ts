import { Directive, ElementRef, inject } from '@angular/core';
import { Messages } from '../../services/overlays/messages';

/** Tells screen readers that a select field is required. Its button can't have the attribute `aria-required`. */
@Directive({ selector: 'ion-select' })
export class RequiredSelect {
  constructor() {
    const { nativeElement: select } = inject<ElementRef<HTMLElement>>(ElementRef);
    const messages = inject(Messages);
    // Runs when Ionic has created the button, and when the form has added the class "required". Either can happen
    // first.
    new MutationObserver(() => {
      const isRequired = select.classList.contains('required');
      const description = isRequired ? messages.translate('Campo obrigatório') : '';
      select.shadowRoot?.querySelector('button')?.setAttribute('aria-description', description);
    }).observe(select, { attributeFilter: ['class'] });
  }
}
