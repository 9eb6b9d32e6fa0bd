import { type FormFieldBinding, provideSignalFormsConfig } from '@angular/forms/signals';

const isFieldEditedAndInvalid = ({ state }: FormFieldBinding) => state().dirty() && state().invalid();

/**
 * A provider for pages with a form. Invalid fields show their error while the user types, not only after leaving the
 * field.
 *
 * Ionic shows the error of fields with the classes `ion-invalid` and `ion-touched`. After each change of the value,
 * Ionic sets these two classes again, as copies of `ng-invalid` and `ng-touched`. So all four classes are needed.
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
