import { required, type SchemaPath, validate } from '@angular/forms/signals';

/** At least one file. */
export function requireFiles(field: SchemaPath<readonly unknown[]>, message: string): void {
  // This only marks the field: for `required` an empty list is filled.
  required(field);
  validate(field, ({ value }) => (value().length ? undefined : { kind: 'required', message }));
}
