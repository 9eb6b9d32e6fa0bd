import { inject } from '@angular/core';
import type { ValidationError } from '@angular/forms/signals';
import { TranslateService } from '@ngx-translate/core';
import { Messages } from '../../services/overlays/messages';

/** The error messages of Angular's own rules. */
const DEFAULT_ERROR_PHRASES: Record<string, string> = {
  required: 'Campo obrigatório',
  minLength: 'Mínimo de {{minLength}} caracteres',
  maxLength: 'Máximo de {{maxLength}} caracteres',
};

/** Returns a function that translates the first error message of a field. */
export function injectErrorTranslator(): (errors: readonly ValidationError[]) => string {
  const messages = inject(Messages);
  const texts = inject(TranslateService);
  return (errors) => {
    texts.currentLang();
    for (const error of errors) {
      const phrase = error.message ?? DEFAULT_ERROR_PHRASES[error.kind];
      if (phrase) return messages.translate(phrase, error as unknown as Record<string, string>);
    }
    return '';
  };
}
