import { FormField } from '@angular/forms/signals';
import { FieldLook } from './field-look';
import { FormHeader } from './form-header';
import { NextInputDirective } from './next-input';

/** What the template of every form needs, beside `ui`. */
export const formUi = [FormField, FieldLook, FormHeader, NextInputDirective] as const;
