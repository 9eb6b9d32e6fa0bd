import { required, type SchemaPath, validate } from '@angular/forms/signals';

/** At least one file. */
export function requireFiles(field: SchemaPath<readonly unknown[]>, message: string): void {
  // Only the mark: an empty list counts as filled.
  required(field);
  validate(field, ({ value }) => (value().length ? undefined : { kind: 'required', message }));
}
