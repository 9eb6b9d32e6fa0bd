import { type FormFieldBinding, provideSignalFormsConfig } from '@angular/forms/signals';

const isWrong = ({ state }: FormFieldBinding) => state().dirty() && state().invalid();

/**
 * For the providers of a screen with a form: a field shows its `errorText` as soon as it has been edited and is
 * invalid. The framework's inputs copy the "ng" classes when they change themselves and read the "ion" ones.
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
