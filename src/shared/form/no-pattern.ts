import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';

/**
 * Removes the empty `pattern` attribute that Angular's forms add to fields. With it, screen readers would call every
 * text invalid.
 */
@Directive({ selector: 'ion-input[formField]' })
export class NoPattern {
  constructor() {
    const field = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;
    afterNextRender(() => (field.pattern = undefined));
  }
}
