import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';

/** The form hands its fields an empty pattern, which no text fits: screen readers would call each of them wrong. */
@Directive({ selector: 'ion-input[formField]' })
export class AnyText {
  constructor() {
    const field = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;
    afterNextRender(() => (field.pattern = undefined));
  }
}
