import { maxLength, minLength, required, type SchemaPath } from '@angular/forms/signals';

interface TextRule {
  /** The error of an empty field. */
  message?: string;
  shortest?: number;
  longest?: number;
}

/** Requires a text. A text of spaces is valid, as it is for the server. */
export function requireText(field: SchemaPath<string>, { message, shortest, longest }: TextRule = {}): void {
  required(field, { message });
  if (shortest) minLength(field, shortest);
  if (longest) maxLength(field, longest);
}
