import { Component, inject } from '@angular/core';
import { defineCustomElement } from '@ionic/core/components/ion-back-button.js';
import { TranslateService } from '@ngx-translate/core';

/**
 * A button that goes back to the previous page. It replaces the button of Ionic's Angular library, which needs
 * Angular's router.
 */
@Component({
  selector: 'ion-back-button',
  template: '',
  host: { '[attr.aria-label]': "translations.instant('Voltar')" },
})
export class BackButton {
  protected readonly translations = inject(TranslateService);

  constructor() {
    defineCustomElement();
  }
}
