import { Directive, input } from '@angular/core';
import { blockClickedButton } from '../../services/overlays/click-blocking';

/** Scrolls to the first invalid field of the page and focuses it. */
export function focusFirstInvalidField(page: HTMLElement, selector = '.missing'): void {
  const firstMissing = page.querySelector<HTMLElement>(selector);
  // Ionic's select also contains a hidden input, so its button is searched first.
  const field =
    firstMissing?.shadowRoot?.querySelector('button') ??
    firstMissing?.querySelector<HTMLElement>('input, textarea, ion-radio, ion-checkbox') ??
    firstMissing?.querySelector('ion-button')?.shadowRoot?.querySelector('button');
  field?.focus({ preventScroll: true });
  // After the page has scrolled, an answer may be in the place of the clicked button.
  blockClickedButton();
  firstMissing?.scrollIntoView({ block: 'center' });
}

/**
 * Makes an Ionic field show its `errorText` while `isWrong` is true.
 *
 * Ionic shows the error of fields with the classes `ion-invalid` and `ion-touched`. After each change of the value,
 * Ionic sets these two classes again, as copies of `ng-invalid` and `ng-touched`. So all four classes are needed.
 */
@Directive({
  selector: 'ion-input[isWrong], ion-select[isWrong], ion-textarea[isWrong]',
  host: {
    '[class.ng-invalid]': 'isWrong()',
    '[class.ng-touched]': 'isWrong()',
    '[class.ion-invalid]': 'isWrong()',
    '[class.ion-touched]': 'isWrong()',
  },
})
export class InvalidField {
  readonly isWrong = input(false);
}
