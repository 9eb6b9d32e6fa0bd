import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DatabaseStore, PreferencesStore } from '../../platform/device-stores';
import { settings } from '../../settings/settings';
import { MemoryStore } from '../../testing/memory-store';
import { AuthService, type AuthState } from './auth';
import { AuthInterceptor } from './auth-interceptor';

let auth: AuthService;
let server: HttpTestingController;
let store: MemoryStore;
let states: AuthState[];

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  store = new MemoryStore();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(
        withInterceptors([(request, next) => inject(AuthInterceptor).intercept(request, next)]),
      ),
      provideHttpClientTesting(),
      { provide: DatabaseStore, useValue: store },
      { provide: PreferencesStore, useValue: new MemoryStore() },
    ],
  });
  auth = TestBed.inject(AuthService);
  server = TestBed.inject(HttpTestingController);
  states = [];
  auth.authUser.subscribe((state) => states.push(state));
});

afterEach(() => {
  vi.useRealTimers();
  server.verify();
});

it.each([
  ['a successful token check signs the user in', 200, { value: 'stored', valid: true }],
  ['a token check that the server rejects with 401 ends the session', 401, { valid: false }],
  ['a token check that fails with 500 ends the session', 500, { valid: false }],
])('%s and leaves the token stored', async (_, status, state) => {
  await store.set('jwt', 'stored');
  await auth.checkLogin();
  server.expectOne(`${settings.apiBaseUrl}/userdata/checkToken`).flush('', { status, statusText: 'x' });
  expect(states).toEqual([state]);
  expect(await store.get('jwt')).toBe('stored');
});

it('a session that could not be checked without a network continues when the server responds', async () => {
  const answerCheck = () => server.expectOne(`${settings.apiBaseUrl}/userdata/checkToken`);
  await store.set('jwt', 'stored');
  await auth.checkLogin();
  answerCheck().error(new ProgressEvent('error'));
  expect(states).toEqual([{ valid: false }]);
  answerCheck().error(new ProgressEvent('error'));
  vi.advanceTimersByTime(1_000);
  answerCheck().flush('');
  expect(states).toEqual([{ valid: false }, { value: 'stored', valid: true }]);
});

it('AuthService reports a lost connection if the server does not respond to the token check', async () => {
  await store.set('jwt', 'stored');
  await auth.checkLogin();
  server.expectOne(`${settings.apiBaseUrl}/userdata/checkToken`);
  vi.advanceTimersByTime(500_000);
  expect(states).toEqual([{ valid: true }]);
});

it('the user is signed in only after the session token has been stored', async () => {
  const credentials = { username: 'ana', password: 'x', tennant: 1 };
  const onError = vi.fn();
  auth.login(credentials).subscribe({ error: onError });
  server.expectOne(`${settings.apiBaseUrl}/userdata/login`).flush('', { status: 403, statusText: 'x' });
  expect(onError).toHaveBeenCalled();
  expect(auth.getToken()).toBeNull();

  auth.login(credentials).subscribe();
  server.expectOne(`${settings.apiBaseUrl}/userdata/login`).flush({ token: 'new' });
  expect(states).toEqual([]);
  await vi.runAllTimersAsync();
  expect(states).toEqual([{ value: 'new', valid: true }]);
  expect(await store.get('jwt')).toBe('new');
});

it('a window sends its own session token, and only to the company’s server', async () => {
  await auth.storeSessionToken('secret');
  const changed = vi.fn();
  auth.sessionChangedInOtherWindow.subscribe(changed);
  window.dispatchEvent(new Event('storage'));
  expect(changed).not.toHaveBeenCalled();
  localStorage.setItem('jwt', 'another');
  window.dispatchEvent(new Event('storage'));
  expect(changed).toHaveBeenCalledOnce();
  const http = TestBed.inject(HttpClient);
  for (const url of [
    `${settings.apiBaseUrl}/x`,
    `${settings.apiBaseUrl}.example.com/x`,
    'assets/i18n/en.json',
  ]) {
    http.get(url).subscribe();
  }
  const sent = server.match(() => true).map(({ request }) => request.headers.get('Authorization'));
  expect(sent).toEqual(['Bearer secret', null, null]);
});
