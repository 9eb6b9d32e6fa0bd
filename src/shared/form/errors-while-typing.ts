import { type FormFieldBinding, provideSignalFormsConfig } from '@angular/forms/signals';

const isEditedAndInvalid = ({ state }: FormFieldBinding) => state().dirty() && state().invalid();

/**
 * For the providers of a page with a form. An invalid field shows its `errorText` as soon as the user has edited it.
 * Ionic's inputs copy the "ng" classes to the "ion" classes and read those, so both are set.
 */
export const errorsWhileTyping = provideSignalFormsConfig({
  classes: {
    'ng-invalid': isEditedAndInvalid,
    'ng-touched': isEditedAndInvalid,
    'ion-invalid': isEditedAndInvalid,
    'ion-touched': isEditedAndInvalid,
    required: ({ state }) => state().required(),
  },
});
