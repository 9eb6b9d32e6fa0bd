import { HttpErrorResponse } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import {
  catchError,
  filter,
  firstValueFrom,
  fromEvent,
  map,
  merge,
  type Observable,
  of,
  ReplaySubject,
  Subject,
  Subscription,
  tap,
  timeout,
  TimeoutError,
} from 'rxjs';
import { quickStore } from '../platform/quick-store';
import { GeneralStore } from '../platform/store';
import { Api } from './api';
import { CacheOwner } from './cache-owner';

/** {token, true}: signed in; {nothing, true}: the server did not answer in time; {nothing, false}: no session. */
export interface AuthState {
  value?: string;
  valid: boolean;
}

interface LoginCredentials {
  username: string;
  password: string;
  /** The tenant's id; the server spells it so. */
  tennant: number | string;
}

const KEY = 'jwt';
/** Tells one sign-in from the next: whoever changes their own profile is given another token. */
const SIGNED_IN_AT = 'signedInAt';
/** The store may refuse to forget. */
const SIGNED_OUT = 'signedOut';
const CHECK_TIMEOUT = 500_000;
/** So long may a failure wait until it is known whether the session's end is its reason. */
const DOUBT = 30_000;

export const isUnauthorized = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && error.status === 401;

/** The session token, and the states that the shell follows. */
@Service()
export class AuthService {
  private readonly api = inject(Api);
  private readonly store = inject(GeneralStore);
  private readonly cacheOwner = inject(CacheOwner);

  private checking = Subscription.EMPTY;
  /** This window's own: whoever signs in in another one must not answer for what is sent from here. */
  private token = quickStore.get(KEY);
  private signedInAt = quickStore.get(SIGNED_IN_AT);

  readonly authUser = new ReplaySubject<AuthState>(1);
  /** The browser's windows share one session: somebody has signed in or out in another one. */
  readonly changedElsewhere: Observable<unknown> = merge(
    fromEvent(window, 'storage'),
    // A page that the browser had put to sleep was told nothing.
    fromEvent(window, 'pageshow'),
  ).pipe(filter(() => !this.keepsUp()));

  /** The server refused a call that was sent with the token. */
  readonly refused = new Subject<void>();

  getToken(): string | null {
    return this.token;
  }

  /** The store holds the session's record; local storage a copy that tells the other windows, once they can load it. */
  async setToken(token: string): Promise<void> {
    await this.store.set(KEY, token).catch(console.error);
    this.remember(token);
  }

  /** Whether this window still has the session that all share; a renewed token is its own from then on. */
  private keepsUp(): boolean {
    const token = quickStore.get(KEY);
    if (token && this.signedInAt && this.signedInAt === quickStore.get(SIGNED_IN_AT)) this.token = token;
    return token === this.token;
  }

  /** Whether the session has ended on the server while the app was open. */
  hasExpired(): Promise<boolean> {
    const check = this.api.getText('/userdata/checkToken').pipe(
      timeout(DOUBT),
      map(() => false),
      catchError((error: unknown) => of(isUnauthorized(error))),
    );
    return firstValueFrom(check);
  }

  async checkLogin(): Promise<void> {
    const token =
      this.token ??
      (quickStore.get(SIGNED_OUT) ? undefined : await this.store.get<string>(KEY).catch(() => undefined));
    if (!token) {
      await this.clearToken();
      this.authUser.next({ valid: false });
      return;
    }
    // A web view may have lost one of the two copies.
    this.remember(token);
    this.checking.unsubscribe();
    this.checking = this.api
      .getText('/userdata/checkToken')
      .pipe(timeout(CHECK_TIMEOUT))
      .subscribe({
        next: () => this.authUser.next({ value: token, valid: true }),
        error: (error: unknown) => this.authUser.next({ valid: error instanceof TimeoutError }),
      });
  }

  /** Signs in and completes with one empty value; the published state moves the shell on. */
  login(credentials: LoginCredentials): Observable<void> {
    return this.api.withoutRefresh.post<{ token: string }>('/userdata/login', credentials).pipe(
      tap(({ token }) => {
        if (!token) throw new Error('The answer holds no token');
        this.cacheOwner.doubt();
        this.signedInAt = String(Date.now());
        void this.setToken(token).then(() => this.authUser.next({ value: token, valid: true }));
      }),
      map(() => undefined),
    );
  }

  async logout(): Promise<void> {
    await this.clearToken();
    this.authUser.next({ valid: false });
  }

  private async clearToken(): Promise<void> {
    quickStore.set(SIGNED_OUT, 'true');
    await this.store.remove(KEY).catch(console.error);
    this.token = this.signedInAt = null;
    quickStore.remove(SIGNED_IN_AT);
    quickStore.remove(KEY);
  }

  private remember(token: string): void {
    this.token = token;
    if (this.signedInAt) quickStore.set(SIGNED_IN_AT, this.signedInAt);
    quickStore.set(KEY, token);
    quickStore.remove(SIGNED_OUT);
  }
}
