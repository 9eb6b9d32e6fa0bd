import { required, type SchemaPath, validate } from '@angular/forms/signals';
import { requireText } from '../../shared/form/require-text';
import { striptags } from '../../shared/text/safe-html';

const SHORTEST = 3;
const PICTURED = /<(img|table|video)\b/i;

interface PublicationFields {
  preTitle: SchemaPath<string>;
  title: SchemaPath<string>;
  /** Rich text. */
  text: SchemaPath<string>;
}

/** What every publication has to say before it can be published. */
export function publicationRules({ preTitle, title, text }: PublicationFields): void {
  requireText(preTitle, { message: 'Preencha o campo do Pre-Título', shortest: SHORTEST, longest: 100 });
  requireText(title, { message: 'Preencha o campo do Título', shortest: SHORTEST, longest: 500 });
  required(text, { message: 'Preencha o conteúdo' });
  // Markup without any text counts as empty.
  validate(text, ({ value }) =>
    PICTURED.test(value()) || striptags(value()).length >= SHORTEST
      ? undefined
      : { kind: 'minLength', minLength: SHORTEST },
  );
}
