import { maxLength, minLength, pattern, required, type SchemaPath } from '@angular/forms/signals';

interface TextRule {
  /** What the field says while there is no text. */
  message?: string;
  shortest?: number;
  longest?: number;
}

/** Text that has to be typed; blanks are none. */
export function requireText(field: SchemaPath<string>, { message, shortest, longest }: TextRule = {}): void {
  required(field, { message });
  pattern(field, /\S/, { message: message ?? 'Campo obrigatório' });
  if (shortest) minLength(field, shortest);
  if (longest) maxLength(field, longest);
}
