import { maxLength, minLength, required, type SchemaPath } from '@angular/forms/signals';

interface TextRule {
  /** What the field says while there is no text. */
  message?: string;
  shortest?: number;
  longest?: number;
}

/** Text that has to be typed. Blanks count, as they do for the server. */
export function requireText(field: SchemaPath<string>, { message, shortest, longest }: TextRule = {}): void {
  required(field, { message });
  if (shortest) minLength(field, shortest);
  if (longest) maxLength(field, longest);
}
