import { FormField } from '@angular/forms/signals';
import { FieldDefaults } from './field-defaults';
import { FormHeader } from './form-header';
import { NextInputDirective } from './next-input';

/** The components that every form imports in addition to `ui`. */
export const formUi = [FormField, FieldDefaults, FormHeader, NextInputDirective] as const;
