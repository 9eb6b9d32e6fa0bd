import { HttpErrorResponse } from '@angular/common/http';
import { defer, EMPTY, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { recoverIfArrived, retryUntilAnswered } from './until-reached';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it.each([
  ['answered', [500, 0, 429, 401, 401, 403], true],
  ['refused', [500, 404], false],
  ['refused twice for a missing right', [500, 403, 403], false],
])('takes no failure for a "no" until it is %s', (_, failures, expected) => {
  const left = [...failures];
  const answers: boolean[] = [];
  defer(() => {
    const status = left.shift();
    return status === undefined ? of(true) : throwError(() => new HttpErrorResponse({ status }));
  })
    .pipe(retryUntilAnswered(false))
    .subscribe((answer) => answers.push(answer));
  expect(answers).toEqual([]);
  vi.advanceTimersByTime(60_000);
  expect(answers).toEqual([expected]);
});

it.each([
  ['has arrived', 0, of('there'), 'there'],
  ['has not', 504, EMPTY, 504],
  ['nobody can tell', 0, throwError(() => new HttpErrorResponse({ status: 503 })), 0],
  ['was refused', 409, of('there'), 409],
])('tells of a sending without an answer what has become of it: it %s', (_, status, found, expected) => {
  const told = vi.fn();
  const sending = throwError(() => new HttpErrorResponse({ status }));
  sending
    .pipe(recoverIfArrived(found))
    .subscribe({ next: told, error: ({ status }: HttpErrorResponse) => void told(status) });
  expect(told.mock.calls).toEqual([[expected]]);
});
