import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';

/**
 * Removes the empty `pattern` that Signal Forms sets on fields. No text matches it, so screen readers would call each
 * field invalid.
 */
@Directive({ selector: 'ion-input[formField]' })
export class NoPattern {
  constructor() {
    const field = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;
    afterNextRender(() => (field.pattern = undefined));
  }
}
