import { TranslateService } from '@ngx-translate/core';
import texts from '../../../public/assets/i18n/pt-BR.json';

const read = (phrase: string): string => (texts as Record<string, string>)[phrase] ?? phrase;

/** For the providers of a screen that is a document: it is in Portuguese, whatever the app speaks. */
export const inPortuguese = {
  provide: TranslateService,
  useValue: { translate: (phrase: string) => () => read(phrase), instant: read },
};
