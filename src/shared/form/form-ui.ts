import { FormField } from '@angular/forms/signals';
import { FieldLook } from './field-look';
import { FormHeader } from './form-header';
import { NextInputDirective } from './next-input';

/** The imports that each form needs in addition to `ui`. */
export const formUi = [FormField, FieldLook, FormHeader, NextInputDirective] as const;
