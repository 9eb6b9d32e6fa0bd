import { Directive, ElementRef, inject } from '@angular/core';
import { Messages } from '../../services/messages';

/**
 * Tells screen readers that a select is required. Ionic's select is a button for them, and buttons can't have
 * `aria-required`.
 */
@Directive({ selector: 'ion-select' })
export class RequiredSelect {
  constructor() {
    const { nativeElement: select } = inject<ElementRef<HTMLElement>>(ElementRef);
    const messages = inject(Messages);
    // Ionic adds a class when it has created the button, and the form adds the class "required". Either may come last.
    new MutationObserver(() => {
      const isRequired = select.classList.contains('required');
      const description = isRequired ? messages.translate('Campo obrigatório') : '';
      select.shadowRoot?.querySelector('button')?.setAttribute('aria-description', description);
    }).observe(select, { attributeFilter: ['class'] });
  }
}
