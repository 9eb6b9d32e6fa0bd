import { Component, inject } from '@angular/core';
import { defineCustomElement } from '@ionic/core/components/ion-back-button.js';
import { TranslateService } from '@ngx-translate/core';

/**
 * The way back within a stack of screens, hidden where there is none.
 * The framework's own wrapper would bring the browser's router into the first download.
 */
@Component({
  selector: 'ion-back-button',
  template: '',
  host: { '[attr.aria-label]': "texts.instant('Voltar')" },
})
export class BackButton {
  protected readonly texts = inject(TranslateService);

  constructor() {
    defineCustomElement();
  }
}
