import { HttpErrorResponse } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import {
  catchError,
  delayWhen,
  EMPTY,
  filter,
  first,
  firstValueFrom,
  fromEvent,
  interval,
  map,
  merge,
  type Observable,
  of,
  ReplaySubject,
  startWith,
  Subject,
  Subscription,
  takeUntil,
  tap,
  timeout,
  TimeoutError,
} from 'rxjs';
import { DatabaseStore } from '../../platform/device-stores';
import { safeLocalStorage } from '../../platform/safe-local-storage';
import { CacheOwner } from '../cache-owner';
import { Api } from './api';
import { retryWhileErrorIsTemporary } from './request-retries';
import { isServerUnreachableError } from './server-errors';

/**
 * Whether there is a session:
 * - `{ value, valid: true }`: the user is signed in with the token `value`.
 * - `{ valid: true }`: the server did not respond in time.
 * - `{ valid: false }`: the user has to sign in.
 */
export interface AuthState {
  value?: string;
  valid: boolean;
}

interface LoginCredentials {
  username: string;
  password: string;
  /** The tenant's id. The server expects this spelling. */
  tennant: number | string;
}

const SESSION_TOKEN_STORAGE_KEY = 'jwt';
/**
 * The time of the last sign-in. A new token with the same time belongs to the same session: the server has only renewed
 * the token.
 */
const SIGN_IN_TIME_STORAGE_KEY = 'signedInAt';
/** Set when the user signs out. If the device fails to delete the token, the user still stays signed out. */
const IS_SIGNED_OUT_STORAGE_KEY = 'signedOut';
const SESSION_TOKEN_CHECK_TIMEOUT_MS = 500_000;
/** Error messages wait at most this long for the check whether the session has expired. */
const SESSION_EXPIRY_CHECK_TIMEOUT_MS = 30_000;

/**
 * Returns whether the login page can be replaced without losing text or closing a dialog. A saved password that the
 * browser has entered doesn't count as text.
 */
export const areInputFieldsEmpty = (): boolean =>
  !document.querySelector('ion-modal') &&
  [...document.querySelectorAll<HTMLInputElement>('input:not(:-webkit-autofill)')].every(
    ({ value }) => value === '',
  );

/** Emits as soon as the dialogs above the login page have closed, such as "Esqueci a senha". */
const waitUntilNoDialogIsOpen = () =>
  interval(1_000).pipe(
    startWith(0),
    first(() => !document.querySelector('ion-modal')),
  );

export const isUnauthorizedError = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && error.status === 401;

/**
 * The session of the signed-in user: it checks, stores and deletes the token.
 *
 * The token is kept in three places:
 * - In memory, for the requests of this window. It stays the same when another window signs in a different user.
 * - In local storage, which all windows of the browser share. A change there means that another window has signed in or
 *   out, and `sessionChangedInOtherWindow` emits.
 * - In `DatabaseStore`, in case a phone has deleted the copy in local storage.
 *
 * `authUser` emits after the check at the start of the app, after each login and after each logout. After a login it
 * emits only when the token has been stored.
 */
@Service()
export class AuthService {
  private readonly api = inject(Api);
  private readonly store = inject(DatabaseStore);
  private readonly cacheOwner = inject(CacheOwner);

  private tokenCheck = Subscription.EMPTY;
  /** The token that this window sends. Another window may have stored a different user's token meanwhile. */
  private token = safeLocalStorage.get(SESSION_TOKEN_STORAGE_KEY);
  private signedInAt = safeLocalStorage.get(SIGN_IN_TIME_STORAGE_KEY);

  readonly authUser = new ReplaySubject<AuthState>(1);
  /** Emits when another window of the browser has signed in or out. */
  readonly sessionChangedInOtherWindow: Observable<unknown> = merge(
    fromEvent(window, 'storage'),
    // A page that the browser restores from its back-forward cache has missed the `storage` events.
    fromEvent(window, 'pageshow'),
  ).pipe(filter(() => !this.hasSameSessionAsOtherWindows()));

  /** Emits when the server has rejected the token. The session may have expired. */
  readonly sessionTokenRejected = new Subject<void>();

  getToken(): string | null {
    return this.token;
  }

  /** Stores the token in local storage last, because a change there notifies the other windows. */
  async storeSessionToken(token: string): Promise<void> {
    await this.store.set(SESSION_TOKEN_STORAGE_KEY, token).catch(console.error);
    this.copySessionTokenToLocalStorage(token);
  }

  /**
   * Returns whether all windows still have the same session. If the server has renewed the token in another window,
   * this window uses the new token, too.
   */
  private hasSameSessionAsOtherWindows(): boolean {
    const token = safeLocalStorage.get(SESSION_TOKEN_STORAGE_KEY);
    if (token && this.signedInAt && this.signedInAt === safeLocalStorage.get(SIGN_IN_TIME_STORAGE_KEY))
      this.token = token;
    return token === this.token;
  }

  /** Returns true only if the server rejects the token. If the server can't be reached, returns false. */
  hasSessionExpired(): Promise<boolean> {
    const check = this.api.getText('/userdata/checkToken').pipe(
      timeout(SESSION_EXPIRY_CHECK_TIMEOUT_MS),
      map(() => false),
      catchError((error: unknown) => of(isUnauthorizedError(error))),
    );
    return firstValueFrom(check);
  }

  /**
   * Checks whether the user is still signed in. `authUser` emits the result. If the server can't be reached, it first
   * emits that the user has to sign in. It emits again when the server has accepted the token after all and no dialog is
   * open, unless another user may be signing in.
   */
  async checkLogin(): Promise<void> {
    const token =
      this.token ??
      (safeLocalStorage.get(IS_SIGNED_OUT_STORAGE_KEY)
        ? undefined
        : await this.store.get<string>(SESSION_TOKEN_STORAGE_KEY).catch(() => undefined));
    if (!token) {
      await this.deleteSessionToken();
      this.authUser.next({ valid: false });
      // Not at the sign-out itself, because the open pages would store their data again until the app restarts.
      await this.cacheOwner.deleteLoadedContent().catch(console.error);
      return;
    }
    // Stores the token again, because the phone may have deleted one of its two copies.
    this.copySessionTokenToLocalStorage(token);
    this.tokenCheck.unsubscribe();
    const check = this.api.getText('/userdata/checkToken');
    this.tokenCheck = check
      .pipe(
        timeout(SESSION_TOKEN_CHECK_TIMEOUT_MS),
        catchError((error: unknown) => {
          this.authUser.next({ valid: error instanceof TimeoutError });
          if (isUnauthorizedError(error)) this.cacheOwner.deleteLoadedContent().catch(console.error);
          if (!isServerUnreachableError(error)) return EMPTY;
          // The login page is now open, although the session may still be valid.
          return check.pipe(
            retryWhileErrorIsTemporary((laterError) => !isUnauthorizedError(laterError)),
            delayWhen(waitUntilNoDialogIsOpen),
            takeUntil(this.sessionChangedInOtherWindow),
            filter(areInputFieldsEmpty),
          );
        }),
      )
      .subscribe({
        next: () => this.authUser.next({ value: token, valid: true }),
        error: console.error,
      });
  }

  /** Completes when the server has accepted the login. `authUser` emits later, when the token has been stored. */
  login(credentials: LoginCredentials): Observable<void> {
    // Another user may be signing in, and must not see the earlier user's app.
    this.tokenCheck.unsubscribe();
    return this.api.withoutRefresh.post<{ token: string }>('/userdata/login', credentials).pipe(
      tap(({ token }) => {
        if (!token) throw new Error('The answer holds no token');
        this.cacheOwner.markStoredDataOwnerAsUncertain();
        this.signedInAt = String(Date.now());
        void this.storeSessionToken(token).then(() => this.authUser.next({ value: token, valid: true }));
      }),
      map(() => undefined),
    );
  }

  async logout(): Promise<void> {
    await this.deleteSessionToken();
    this.authUser.next({ valid: false });
  }

  private async deleteSessionToken(): Promise<void> {
    safeLocalStorage.set(IS_SIGNED_OUT_STORAGE_KEY, 'true');
    await this.store.remove(SESSION_TOKEN_STORAGE_KEY).catch(console.error);
    this.token = this.signedInAt = null;
    safeLocalStorage.remove(SIGN_IN_TIME_STORAGE_KEY);
    safeLocalStorage.remove(SESSION_TOKEN_STORAGE_KEY);
  }

  private copySessionTokenToLocalStorage(token: string): void {
    this.token = token;
    if (this.signedInAt) safeLocalStorage.set(SIGN_IN_TIME_STORAGE_KEY, this.signedInAt);
    safeLocalStorage.set(SESSION_TOKEN_STORAGE_KEY, token);
    safeLocalStorage.remove(IS_SIGNED_OUT_STORAGE_KEY);
  }
}
