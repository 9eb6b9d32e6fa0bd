import type { HttpEvent, HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import { AuthService, isRefusal } from './auth';
import { settings } from '../settings/settings';

/** Adds the session's token to the calls of the company's server, and to no other. */
@Service()
export class AuthInterceptor {
  private readonly auth = inject(AuthService);

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn): Observable<HttpEvent<unknown>> {
    if (!request.url.startsWith(settings.apiBaseUrl + '/')) return next(request);
    const token = this.auth.getToken();
    const authorised = request.clone({ setHeaders: { Authorization: `Bearer ${token}` } });
    return next(authorised).pipe(
      tap({ error: (error: unknown) => token && isRefusal(error) && this.auth.refused.next() }),
    );
  }
}
