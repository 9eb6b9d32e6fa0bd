import { type SchemaPath, validate } from '@angular/forms/signals';
import dayjs from 'dayjs';

/** Requires that the end is not before the start. An empty end is valid. */
export function requireOrder(start: SchemaPath<string>, end: SchemaPath<string>): void {
  validate(end, ({ value, valueOf }) =>
    value() && dayjs(value()).isBefore(valueOf(start))
      ? { kind: 'order', message: 'O término não pode ser antes do início' }
      : undefined,
  );
}
