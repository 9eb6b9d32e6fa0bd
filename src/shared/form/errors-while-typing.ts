import { type FormFieldBinding, provideSignalFormsConfig } from '@angular/forms/signals';

const isWrong = ({ state }: FormFieldBinding) => state().dirty() && state().invalid();

/**
 * For the providers of a page with a form. An invalid field shows its `errorText` as soon as the user has edited it.
 * Ionic's inputs copy the "ng" classes to the "ion" classes and read those, so both are set.
 */
export const errorsWhileTyping = provideSignalFormsConfig({
  classes: {
    'ng-invalid': isWrong,
    'ng-touched': isWrong,
    'ion-invalid': isWrong,
    'ion-touched': isWrong,
    required: ({ state }) => state().required(),
  },
});
