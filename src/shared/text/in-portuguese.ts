import { TranslateService } from '@ngx-translate/core';

/** For the providers of a screen that is a document: it is in Portuguese, whatever the app speaks. */
export const inPortuguese = {
  provide: TranslateService,
  useValue: { translate: (phrase: string) => () => phrase, instant: (phrase: string) => phrase },
};
