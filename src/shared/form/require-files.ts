import { required, type SchemaPath, validate } from '@angular/forms/signals';

/** Requires at least one file. */
export function requireFiles(field: SchemaPath<readonly unknown[]>, message: string): void {
  // `required` only adds the mark to the label. It accepts an empty list.
  required(field);
  validate(field, ({ value }) => (value().length ? undefined : { kind: 'required', message }));
}
