import { provideHttpClient, withInterceptors, withXhr } from '@angular/common/http';
import { inject } from '@angular/core';
import { bootstrapApplication, REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import { provideTranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { AppComponent } from './app/app.component';
import { provideFramework } from './app/framework';
import { fetchFirstScreen } from './navigation/first-screen';
import { AuthInterceptor } from './services/auth-interceptor';
import { TextFiles } from './services/text-files';
import { answerWithoutNulls } from './services/without-nulls';

fetchFirstScreen();

bootstrapApplication(AppComponent, {
  providers: [
    // Adding and removing styles while a list scrolls would make the browser recalculate the whole page.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    provideHttpClient(
      // Reports the progress of uploads, which `fetch` does not.
      withXhr(),
      withInterceptors([
        (request, next) => inject(AuthInterceptor).intercept(request, next),
        answerWithoutNulls,
      ]),
    ),
    provideFramework({
      backButtonText: '',
      mode: 'md',
      spinner: 'crescent',
      focusManagerPriority: ['heading'],
      scrollAssist: false,
    }),
    provideTranslateService({ loader: provideTranslateLoader(TextFiles) }),
  ],
}).catch(console.error);
