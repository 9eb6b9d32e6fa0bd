import { TranslateService } from '@ngx-translate/core';
import texts from '../../../public/assets/i18n/pt-BR.json';

const getPortuguesePhrase = (phrase: string): string => (texts as Record<string, string>)[phrase] ?? phrase;

/** For the `providers` of a page that is a document. Its texts stay in Portuguese in every language of the app. */
export const inPortuguese = {
  provide: TranslateService,
  useValue: {
    translate: (phrase: string) => () => getPortuguesePhrase(phrase),
    instant: getPortuguesePhrase,
  },
};
