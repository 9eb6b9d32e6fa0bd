import { HttpErrorResponse } from '@angular/common/http';
import { defer, EMPTY, map, NEVER, of, throwError, timer } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  ignoreErrorIfRequestSucceeded,
  resendWhenUserReturns,
  retryUntilAcceptedOrRejected,
  searchForSentChange,
} from './request-retries';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it.each([
  ['returns the response that follows temporary errors', [500, 0, 429, 401, 401, 403], true],
  ['returns false when the server rejects the request', [500, 404], false],
  ['returns false when the server responds with 403 twice', [500, 403, 403], false],
])('a request for a permission %s', (_, failures, expected) => {
  const failuresLeft = [...failures];
  const results: boolean[] = [];
  defer(() => {
    const status = failuresLeft.shift();
    return status === undefined ? of(true) : throwError(() => new HttpErrorResponse({ status }));
  })
    .pipe(retryUntilAcceptedOrRejected(false))
    .subscribe((result) => results.push(result));
  expect(results).toEqual([]);
  vi.advanceTimersByTime(60_000);
  expect(results).toEqual([expected]);
});

it.each([
  ['succeeds if the server has the result of the failed request', 0, of('there'), 'there'],
  ['fails if the server does not have the result of the failed request', 504, EMPTY, 504],
  [
    "fails if the current data can't be loaded",
    0,
    throwError(() => new HttpErrorResponse({ status: 503 })),
    0,
  ],
  ['fails if the server has rejected the request', 409, of('there'), 409],
])('after an error, a request %s', (_, status, found, expected) => {
  const outcome = vi.fn();
  const request = throwError(() => new HttpErrorResponse({ status }));
  request
    .pipe(ignoreErrorIfRequestSucceeded(found))
    .subscribe({ next: outcome, error: ({ status }: HttpErrorResponse) => void outcome(status) });
  vi.advanceTimersByTime(5_000);
  expect(outcome.mock.calls).toEqual([[expected]]);
});

it('a request whose response was lost succeeds if the server returns its result only after some seconds', () => {
  const outcome = vi.fn();
  const startTime = performance.now();
  throwError(() => new HttpErrorResponse({ status: 0 }))
    .pipe(
      ignoreErrorIfRequestSucceeded(
        defer(() => of(performance.now() - startTime < 2_000 ? 'stale' : 'current')),
        (data) => data === 'current',
      ),
    )
    .subscribe({ next: outcome, error: outcome });
  vi.advanceTimersByTime(5_000);
  expect(outcome.mock.calls).toEqual([['current']]);
});

it('finds a change that the user sent just before reloading the app, even if the server returns stale data', () => {
  const outcome = vi.fn();
  const search = defer(() => of(performance.now() < 2_000 ? 'stale' : 'current'));
  searchForSentChange(search, (data) => data === 'current', 0).subscribe(outcome);
  vi.advanceTimersByTime(5_000);
  expect(outcome.mock.calls).toEqual([['current']]);
});

it.each([
  ['never responds to the first request', [NEVER, of('rows')]],
  ['needs 20 seconds for each response', [1, 2, 3].map(() => timer(20_000).pipe(map(() => 'rows')))],
])('a list loads if the server %s and the user keeps returning to the app', (_, responses) => {
  const outcome = vi.fn();
  defer(() => responses.shift() ?? NEVER)
    .pipe(resendWhenUserReturns)
    .subscribe(outcome);
  for (let i = 0; i < 10; i++) {
    document.dispatchEvent(new Event('visibilitychange'));
    vi.advanceTimersByTime(4_000);
  }
  expect(outcome.mock.calls).toEqual([['rows']]);
});
