import { maxLength, minLength, required, type SchemaPath } from '@angular/forms/signals';

interface TextRule {
  /** The error message while the field is empty. */
  message?: string;
  shortest?: number;
  longest?: number;
}

/** Requires a text. The server accepts a text of spaces, so the form accepts it, too. */
export function requireText(field: SchemaPath<string>, { message, shortest, longest }: TextRule = {}): void {
  required(field, { message });
  if (shortest) minLength(field, shortest);
  if (longest) maxLength(field, longest);
}
