import { type FormFieldBinding, provideSignalFormsConfig } from '@angular/forms/signals';

const isEditedAndInvalid = ({ state }: FormFieldBinding) => state().dirty() && state().invalid();

/**
 * A provider for pages with a form. Invalid fields show their error while the user types, not only after leaving the
 * field. Ionic overwrites the "ion" classes with the "ng" classes, so both are set.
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
