import { FormField } from '@angular/forms/signals';
import { FieldLook } from './field-look';
import { FormHeader } from './form-header';

/** What the template of every form needs, beside `ui`. */
export const formUi = [FormField, FieldLook, FormHeader] as const;
