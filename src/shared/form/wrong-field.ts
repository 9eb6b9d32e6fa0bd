import { Directive, input } from '@angular/core';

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
