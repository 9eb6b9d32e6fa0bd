import { required, type SchemaPath, validate } from '@angular/forms/signals';
import { requireText } from '../../shared/form/rules/require-text';
import { hasNonTextContent, striptags } from '../../shared/text/safe-html';

const MIN_PUBLICATION_TEXT_LENGTH = 3;

interface PublicationFields {
  preTitle: SchemaPath<string>;
  title: SchemaPath<string>;
  /** Rich text, as HTML. */
  text: SchemaPath<string>;
}

/** The validation rules for the titles and texts of news articles and blog posts. */
export function addPublicationValidationRules({ preTitle, title, text }: PublicationFields): void {
  requireText(preTitle, {
    message: 'Preencha o campo do Pre-Título',
    shortest: MIN_PUBLICATION_TEXT_LENGTH,
    longest: 100,
  });
  requireText(title, {
    message: 'Preencha o campo do Título',
    shortest: MIN_PUBLICATION_TEXT_LENGTH,
    longest: 500,
  });
  required(text, { message: 'Preencha o conteúdo' });
  // The text must reach the minimum length without its HTML tags, or contain a picture, table or player.
  validate(text, ({ value }) =>
    hasNonTextContent(value()) || striptags(value()).length >= MIN_PUBLICATION_TEXT_LENGTH
      ? undefined
      : { kind: 'minLength', minLength: MIN_PUBLICATION_TEXT_LENGTH },
  );
}
