import { Directive, input } from '@angular/core';

/** Scrolls to the first field that is invalid or not filled in, and focuses it. */
export function focusFirstInvalidField(page: HTMLElement, selector = '.missing'): void {
  const firstMissing = page.querySelector<HTMLElement>(selector);
  // A select also contains a hidden input, so its button is tried first.
  const field =
    firstMissing?.shadowRoot?.querySelector('button') ??
    firstMissing?.querySelector<HTMLElement>('input, textarea, ion-radio, ion-checkbox') ??
    firstMissing?.querySelector('ion-button')?.shadowRoot?.querySelector('button');
  field?.focus({ preventScroll: true });
  firstMissing?.scrollIntoView({ block: 'center' });
}

/**
 * Makes an Ionic field show its `errorText`. When the field changes or loses the focus, Ionic copies its "ng" classes
 * to the "ion" classes, so both are set.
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
