import { TranslateService } from '@ngx-translate/core';
import texts from '../../../public/assets/i18n/pt-BR.json';

const translateToPortuguese = (phrase: string): string => (texts as Record<string, string>)[phrase] ?? phrase;

/**
 * Displays a page in Portuguese, whichever language the user has chosen. Add it to the `providers` of pages that show
 * official documents.
 */
export const inPortuguese = {
  provide: TranslateService,
  useValue: {
    translate: (phrase: string) => () => translateToPortuguese(phrase),
    instant: translateToPortuguese,
  },
};
