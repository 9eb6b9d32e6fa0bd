import { required, type SchemaPath, validate } from '@angular/forms/signals';
import { getToday } from '../../records/day';

/** The field must have a date, and the date must not be in the future. */
export function requireDateNotInFuture(field: SchemaPath<string>, message: string): void {
  required(field, { message });
  validate(field, ({ value }) =>
    value() > getToday() ? { kind: 'max', message: 'Ela deve ser menor que a data de hoje' } : undefined,
  );
}
