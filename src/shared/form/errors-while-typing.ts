import { type FormFieldBinding, provideSignalFormsConfig } from '@angular/forms/signals';

const isFieldEditedAndInvalid = ({ state }: FormFieldBinding) => state().dirty() && state().invalid();

/**
 * A provider for pages with a form. Invalid fields show their error while the user types, not only after leaving the
 * field. Ionic overwrites the "ion" classes with the "ng" classes, so both are set.
 */
export const errorsWhileTyping = provideSignalFormsConfig({
  classes: {
    'ng-invalid': isFieldEditedAndInvalid,
    'ng-touched': isFieldEditedAndInvalid,
    'ion-invalid': isFieldEditedAndInvalid,
    'ion-touched': isFieldEditedAndInvalid,
    required: ({ state }) => state().required(),
  },
});
