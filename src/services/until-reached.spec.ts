import { HttpErrorResponse } from '@angular/common/http';
import { defer, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { untilAnswered } from './until-reached';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it.each([
  ['answered', [500, 0, 429], true],
  ['refused', [500, 403], false],
])('takes no failure for a "no" until it is %s', (_, failures, expected) => {
  const left = [...failures];
  const answers: boolean[] = [];
  defer(() => {
    const status = left.shift();
    return status === undefined ? of(true) : throwError(() => new HttpErrorResponse({ status }));
  })
    .pipe(untilAnswered(false))
    .subscribe((answer) => answers.push(answer));
  expect(answers).toEqual([]);
  vi.advanceTimersByTime(60_000);
  expect(answers).toEqual([expected]);
});
