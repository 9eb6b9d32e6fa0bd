import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GeneralStore, NativeStore } from '../platform/store';
import { settings } from '../settings/settings';
import { MemoryStore } from '../testing/memory-store';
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
      { provide: GeneralStore, useValue: store },
      { provide: NativeStore, useValue: new MemoryStore() },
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
  ['an answer', 200, { value: 'stored', valid: true }],
  ['a refusal', 401, { valid: false }],
  ['a broken server', 500, { valid: false }],
])('%s to the token check decides the session and leaves the token stored', async (_, status, state) => {
  await store.set('jwt', 'stored');
  await auth.checkLogin();
  server.expectOne(`${settings.apiBaseUrl}/userdata/checkToken`).flush('', { status, statusText: 'x' });
  expect(states).toEqual([state]);
  expect(await store.get('jwt')).toBe('stored');
});

it('takes a server that never answers for a lost connection, not for a lost session', async () => {
  await store.set('jwt', 'stored');
  await auth.checkLogin();
  server.expectOne(`${settings.apiBaseUrl}/userdata/checkToken`);
  vi.advanceTimersByTime(500_000);
  expect(states).toEqual([{ valid: true }]);
});

it('publishes a login after the token is kept, and nothing after a refused one', async () => {
  const credentials = { username: 'ana', password: 'x', tennant: 1 };
  const done = vi.fn();
  auth.login(credentials).subscribe({ error: done });
  server.expectOne(`${settings.apiBaseUrl}/userdata/login`).flush('', { status: 403, statusText: 'x' });
  expect(done).toHaveBeenCalled();
  expect(auth.getToken()).toBeNull();

  auth.login(credentials).subscribe();
  server.expectOne(`${settings.apiBaseUrl}/userdata/login`).flush({ token: 'new' });
  expect(states).toEqual([]);
  await vi.runAllTimersAsync();
  expect(states).toEqual([{ value: 'new', valid: true }]);
  expect(await store.get('jwt')).toBe('new');
});

it('gives this window’s token to the company’s server only, whoever signs in in another one', async () => {
  await auth.setToken('secret');
  const changed = vi.fn();
  auth.changedElsewhere.subscribe(changed);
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
