import { HttpErrorResponse } from '@angular/common/http';
import {
  catchError,
  EMPTY,
  filter,
  fromEvent,
  type MonoTypeOperatorFunction,
  type Observable,
  of,
  type OperatorFunction,
  pipe,
  race,
  retry,
  throwError,
  throwIfEmpty,
  timeout,
  timer,
} from 'rxjs';
import { isUnreachable } from './busy';

/** A request without any progress for this long counts as lost, even if the device reports a connection. */
export const STALLED_REQUEST_TIMEOUT_MS = 60_000;
const MAX_RETRY_DELAY_MS = 30_000;

/** Creates the error that also occurs when the server can't be reached. */
export const createTimeoutError = (): HttpErrorResponse => new HttpErrorResponse({ status: 0 });

/** Fails with the error for an unreachable server if nothing arrives within `time`. */
export const withTimeout = <Value>(time: number): MonoTypeOperatorFunction<Value> =>
  timeout({ each: time, with: () => throwError(createTimeoutError) });

/**
 * True if the server has rejected the request and would do so again. Excluded are an expired session (401, handled by
 * `AuthService`), a timeout (408) and too many requests (429).
 */
export const isRejectedByServer = (error: unknown): boolean =>
  error instanceof HttpErrorResponse &&
  error.status >= 400 &&
  error.status < 500 &&
  ![401, 408, 429].includes(error.status);

/**
 * Repeats a request until it reaches the server: when the device is back online, and at growing intervals of up to 30
 * seconds.
 */
export const retryUntilReached = <Value>(onLost?: () => void, stalled = STALLED_REQUEST_TIMEOUT_MS) =>
  retryWhile<Value>(isUnreachable, onLost, stalled);

/**
 * Repeats a request until the server accepts or rejects it. Used for permissions and choices, where a connection error
 * must not count as "no". If the server rejects the request, returns `refused`, or throws if `refused` is undefined.
 */
export const retryUntilAnswered = <Value>(refused?: Value): MonoTypeOperatorFunction<Value> =>
  pipe(
    // A single 403 may be a passing fault of the server, so the request is repeated once.
    retry({
      count: 1,
      delay: (error: HttpErrorResponse) => (error.status === 403 ? timer(1_000) : throwError(() => error)),
    }),
    retryWhile((error) => error instanceof HttpErrorResponse && !isRejectedByServer(error)),
    catchError((error: unknown) => (refused === undefined ? throwError(() => error) : of(refused))),
  );

/**
 * Checks after an error whether the request has succeeded although its response was lost. `latest` loads the current
 * data. If `isThere` finds the result of the request in this data, the request counts as successful. `isThere` must not
 * accept another user's change.
 *
 * `isInDoubt` decides which errors are checked. By default, these are only errors of the connection.
 */
export const recoverIfArrived = <Value, Found>(
  latest: Observable<Found>,
  isThere: (found: Found) => unknown = () => true,
  isInDoubt: (error: unknown) => boolean = isUnreachable,
): OperatorFunction<Value, Value | Found> =>
  catchError((error: unknown) =>
    isInDoubt(error)
      ? latest.pipe(
          filter((found) => !!isThere(found)),
          catchError(() => EMPTY),
          throwIfEmpty(() => error),
        )
      : throwError(() => error),
  );

const retryWhile = <Value>(
  isTemporary: (error: unknown) => boolean,
  onLost?: () => void,
  stalled = STALLED_REQUEST_TIMEOUT_MS,
): MonoTypeOperatorFunction<Value> =>
  pipe(
    withTimeout(stalled),
    retry({
      delay: (error, attempt) => {
        if (!isTemporary(error)) return throwError(() => error as unknown);
        onLost?.();
        const delay = Math.min(MAX_RETRY_DELAY_MS, 1_000 * 2 ** (attempt - 1));
        return race(timer(delay), fromEvent(window, 'online'));
      },
    }),
  );
