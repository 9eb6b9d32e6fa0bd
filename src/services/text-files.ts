import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { catchError, type Observable, of } from 'rxjs';
import { untilReached } from './until-reached';

/** The app's texts in another language, by the Portuguese phrase. A phrase that a file lacks shows as it is. */
@Service()
export class TextFiles implements TranslateLoader {
  private readonly http = inject(HttpClient);

  getTranslation(language: string): Observable<TranslationObject> {
    return this.http.get<TranslationObject>(`./assets/i18n/${language}.json`).pipe(
      untilReached(),
      catchError(() => of({})),
    );
  }
}
