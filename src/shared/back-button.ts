import { Component } from '@angular/core';
import { defineCustomElement } from '@ionic/core/components/ion-back-button.js';

/**
 * The way back within a stack of screens, hidden where there is none.
 * The framework's own wrapper would bring the browser's router into the first download.
 */
@Component({ selector: 'ion-back-button', template: '' })
export class BackButton {
  constructor() {
    defineCustomElement();
  }
}
