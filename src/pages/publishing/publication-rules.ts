import { required, type SchemaPath, validate } from '@angular/forms/signals';
import { requireText } from '../../shared/form/require-text';
import { striptags } from '../../shared/text/safe-html';

const SHORTEST = 3;
const PICTURED = /<(img|table|video)\b/i;

interface PublicationFields {
  preTitle: SchemaPath<string>;
  title: SchemaPath<string>;
  /** Rich text, as HTML. */
  text: SchemaPath<string>;
}

/** The validation rules for the titles and texts of news articles and blog posts. */
export function publicationRules({ preTitle, title, text }: PublicationFields): void {
  requireText(preTitle, { message: 'Preencha o campo do Pre-Título', shortest: SHORTEST, longest: 100 });
  requireText(title, { message: 'Preencha o campo do Título', shortest: SHORTEST, longest: 500 });
  required(text, { message: 'Preencha o conteúdo' });
  // HTML tags don't count towards the minimum length. Without enough text, the publication needs a picture, table or
  // video.
  validate(text, ({ value }) =>
    PICTURED.test(value()) || striptags(value()).length >= SHORTEST
      ? undefined
      : { kind: 'minLength', minLength: SHORTEST },
  );
}
