import { provideHttpClient, withInterceptors, withXhr } from '@angular/common/http';
import { inject } from '@angular/core';
import { bootstrapApplication, REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import { provideTranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { AppComponent } from './app/app.component';
import { provideIonic } from './app/ionic-setup';
import { preloadCodeOfFirstPage } from './navigation/first-page';
import { AuthInterceptor } from './services/server/auth-interceptor';
import { removeNullsFromResponse } from './services/server/without-nulls';
import { TranslationFiles } from './services/translation-files';

preloadCodeOfFirstPage();

bootstrapApplication(AppComponent, {
  providers: [
    // Keeps the styles of removed components. Removing them while a list scrolls would make the browser recalculate the
    // whole page.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    provideHttpClient(
      // Uses XMLHttpRequest, because `fetch` can't report the progress of uploads.
      withXhr(),
      withInterceptors([
        (request, next) => inject(AuthInterceptor).intercept(request, next),
        removeNullsFromResponse,
      ]),
    ),
    provideIonic({
      backButtonText: '',
      mode: 'md',
      spinner: 'crescent',
      focusManagerPriority: ['heading'],
      scrollAssist: false,
    }),
    provideTranslateService({ loader: provideTranslateLoader(TranslationFiles) }),
  ],
}).catch(console.error);
