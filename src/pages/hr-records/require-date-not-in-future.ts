import { required, type SchemaPath, validate } from '@angular/forms/signals';
import { getToday } from '../../records/day';

/** Validates that the field has a date, and that the date is not in the future. */
export function requireDateNotInFuture(field: SchemaPath<string>, message: string): void {
  required(field, { message });
  validate(field, ({ value }) =>
    value() > getToday() ? { kind: 'max', message: 'Ela deve ser menor que a data de hoje' } : undefined,
  );
}
