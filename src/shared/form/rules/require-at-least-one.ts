import { required, type SchemaPath, validate } from '@angular/forms/signals';

export function requireAtLeastOne(field: SchemaPath<readonly unknown[]>, message: string): void {
  // `required` marks the label, but accepts an empty list. The second rule rejects an empty list.
  required(field);
  validate(field, ({ value }) => (value().length ? undefined : { kind: 'required', message }));
}
