import { type SchemaPath, validate } from '@angular/forms/signals';
import dayjs from 'dayjs';

/** Requires that the end date is not before the start date. An empty end date is valid. */
export function requireEndAfterStart(start: SchemaPath<string>, end: SchemaPath<string>): void {
  validate(end, ({ value, valueOf }) =>
    value() && dayjs(value()).isBefore(valueOf(start))
      ? { kind: 'order', message: 'O término não pode ser antes do início' }
      : undefined,
  );
}
