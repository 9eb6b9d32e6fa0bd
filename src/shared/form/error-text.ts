import { inject } from '@angular/core';
import type { ValidationError } from '@angular/forms/signals';
import { TranslateService } from '@ngx-translate/core';
import { Messages } from '../../services/messages';

/** What rules say that bring no words of their own. */
const phrases: Record<string, string> = {
  required: 'Campo obrigatório',
  minLength: 'Mínimo de {{minLength}} caracteres',
  maxLength: 'Máximo de {{maxLength}} caracteres',
};

/** Says in the user's language which rule is broken: the first one that has words. */
export function injectErrorText(): (errors: readonly ValidationError[]) => string {
  const messages = inject(Messages);
  const texts = inject(TranslateService);
  return (errors) => {
    texts.currentLang();
    for (const error of errors) {
      const phrase = error.message ?? phrases[error.kind];
      if (phrase) return messages.translate(phrase, error as unknown as Record<string, string>);
    }
    return '';
  };
}
