import type { HttpEvent, HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { type Observable, takeUntil } from 'rxjs';
import { AuthService } from './auth';
import { settings } from '../settings/settings';

/** Adds the session's token to the calls of the company's server, and to no other. */
@Service()
export class AuthInterceptor {
  private readonly auth = inject(AuthService);

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn): Observable<HttpEvent<unknown>> {
    if (!request.url.startsWith(settings.apiBaseUrl + '/')) return next(request);
    const authorised = request.clone({ setHeaders: { Authorization: `Bearer ${this.auth.getToken()}` } });
    return next(authorised).pipe(takeUntil(this.auth.ended));
  }
}
