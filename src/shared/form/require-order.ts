import { type SchemaPath, validate } from '@angular/forms/signals';
import dayjs from 'dayjs';

/** What ends may not end before it starts; without an end it goes on. */
export function requireOrder(start: SchemaPath<string>, end: SchemaPath<string>): void {
  validate(end, ({ value, valueOf }) =>
    value() && dayjs(value()).isBefore(valueOf(start))
      ? { kind: 'order', message: 'O término não pode ser antes do início' }
      : undefined,
  );
}
