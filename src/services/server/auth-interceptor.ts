import {
  HttpErrorResponse,
  type HttpEvent,
  type HttpHandlerFn,
  type HttpRequest,
} from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import { settings } from '../../settings/settings';
import { AppEvents } from '../app-events';
import { AuthService, isUnauthorizedError } from './auth';

/** Adds the session token to requests to the company's server. No other server must receive the token. */
@Service()
export class AuthInterceptor {
  private readonly auth = inject(AuthService);
  private readonly events = inject(AppEvents);

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn): Observable<HttpEvent<unknown>> {
    if (!request.url.startsWith(settings.apiBaseUrl + '/')) return next(request);
    const token = this.auth.getToken();
    const authorised = request.clone({ setHeaders: { Authorization: `Bearer ${token}` } });
    return next(authorised).pipe(
      tap({
        error: (error: unknown) => {
          if (token && isUnauthorizedError(error)) this.auth.sessionTokenRejected.next();
          if (error instanceof HttpErrorResponse && error.status === 403) this.events.publish('forbidden');
        },
      }),
    );
  }
}
