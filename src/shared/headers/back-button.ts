import { Component, inject } from '@angular/core';
import { defineCustomElement } from '@ionic/core/components/ion-back-button.js';
import { TranslateService } from '@ngx-translate/core';

/**
 * Goes back to the previous page, and is hidden if there is none. Ionic's Angular component would add Angular's router
 * to the code that the browser loads at the start.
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
