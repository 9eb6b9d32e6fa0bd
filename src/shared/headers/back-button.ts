import { Component, ElementRef, inject } from '@angular/core';
import { defineCustomElement } from '@ionic/core/components/ion-back-button.js';
import { TranslateService } from '@ngx-translate/core';

/**
 * The way back within a stack of screens, hidden where there is none.
 * The framework's own wrapper would bring the browser's router into the first download.
 */
@Component({ selector: 'ion-back-button', template: '' })
export class BackButton {
  constructor() {
    defineCustomElement();
    // The framework reads the name once, when the button comes onto the screen.
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    nativeElement.setAttribute('aria-label', inject(TranslateService).instant('Voltar') as string);
  }
}
