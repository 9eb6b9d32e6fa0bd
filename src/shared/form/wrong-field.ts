import { Directive, input } from '@angular/core';

/** Brings the first field that is wrong, or without an answer, into sight, and the keys to it. */
export function showMissing(screen: HTMLElement, mark = '.missing'): void {
  const missing = screen.querySelector<HTMLElement>(mark);
  // A select also holds an input that nobody sees.
  const field =
    missing?.shadowRoot?.querySelector('button') ??
    missing?.querySelector<HTMLElement>('input, textarea, ion-radio, ion-checkbox') ??
    missing?.querySelector('ion-button')?.shadowRoot?.querySelector('button');
  field?.focus({ preventScroll: true });
  missing?.scrollIntoView({ block: 'center' });
}

/**
 * Marks one of the framework's fields as wrong, so that it shows its `errorText`. When it changes or is left, the
 * framework copies its "ng" classes over the "ion" ones: it needs both.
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
export class WrongField {
  readonly isWrong = input(false);
}
