import { Directive, ElementRef, inject } from '@angular/core';
import { Messages } from '../../services/messages';

/** To screen readers a select is a button, and no button can be required: it is described as such. */
@Directive({ selector: 'ion-select' })
export class RequiredSelect {
  constructor() {
    const { nativeElement: select } = inject<ElementRef<HTMLElement>>(ElementRef);
    const messages = inject(Messages);
    // The form marks it as required by a class, and the framework as drawn: only then its button is there.
    new MutationObserver(() => {
      const isRequired = select.classList.contains('required');
      const description = isRequired ? messages.translate('Campo obrigatório') : '';
      select.shadowRoot?.querySelector('button')?.setAttribute('aria-description', description);
    }).observe(select, { attributeFilter: ['class'] });
  }
}
