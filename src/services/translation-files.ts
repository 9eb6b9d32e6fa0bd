import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { catchError, map, type Observable, of } from 'rxjs';
import { retryUntilServerIsReached } from './server/request-retries';

/**
 * Loads the translations of the app's Portuguese phrases. A phrase without a translation is displayed in Portuguese.
 */
@Service()
export class TranslationFiles implements TranslateLoader {
  private readonly http = inject(HttpClient);

  getTranslation(language: string): Observable<TranslationObject> {
    return this.http.get<TranslationObject>(`./assets/i18n/${language}.json`).pipe(
      retryUntilServerIsReached(),
      map((texts) => Object.fromEntries(Object.entries(texts).filter(([, text]) => text))),
      catchError(() => of({})),
    );
  }
}
