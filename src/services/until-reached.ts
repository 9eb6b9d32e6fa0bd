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

/** A connection on which nothing moves for so long is lost, whatever the device says. */
export const STALLED_AFTER_MS = 60_000;
const LONGEST_PAUSE = 30_000;

/** There was no answer. */
export const createTimeoutError = (): HttpErrorResponse => new HttpErrorResponse({ status: 0 });

/** What takes longer counts as lost. */
export const withTimeout = <Value>(time: number): MonoTypeOperatorFunction<Value> =>
  timeout({ each: time, with: () => throwError(createTimeoutError) });

/**
 * The server has understood what it was asked, and would say no again later: not that it had no time. Whether the session
 * is over, which 401 stands for, is found out elsewhere.
 */
export const isRefused = (error: unknown): boolean =>
  error instanceof HttpErrorResponse &&
  error.status >= 400 &&
  error.status < 500 &&
  ![401, 408, 429].includes(error.status);

/** Sends a request again until it reaches the server: as soon as the device is back online, else now and then. */
export const retryUntilReached = <Value>(onLost?: () => void, stalled = STALLED_AFTER_MS) =>
  repeated<Value>(isUnreachable, onLost, stalled);

/**
 * For what decides about rights and choices: a failure is no "no", and the server is asked again until it answers.
 * `refused` is what a refusal means.
 */
export const retryUntilAnswered = <Value>(refused?: Value): MonoTypeOperatorFunction<Value> =>
  pipe(
    // A missing right may be a mishap; the second time it is meant.
    retry({
      count: 1,
      delay: (error: HttpErrorResponse) => (error.status === 403 ? timer(1_000) : throwError(() => error)),
    }),
    repeated((error) => error instanceof HttpErrorResponse && !isRefused(error)),
    catchError((error: unknown) => (refused === undefined ? throwError(() => error) : of(refused))),
  );

/**
 * For a sending whose answer may get lost: `latest` is then asked once, and `isThere` finds in it what the sending was for.
 * It must not take somebody else's doing for that. `isInDoubt` tells after which failures to look: a server may also refuse
 * what it has done already.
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

const repeated = <Value>(
  isPassing: (error: unknown) => boolean,
  onLost?: () => void,
  stalled = STALLED_AFTER_MS,
): MonoTypeOperatorFunction<Value> =>
  pipe(
    withTimeout(stalled),
    retry({
      delay: (error, attempt) => {
        if (!isPassing(error)) return throwError(() => error as unknown);
        onLost?.();
        const pause = Math.min(LONGEST_PAUSE, 1_000 * 2 ** (attempt - 1));
        return race(timer(pause), fromEvent(window, 'online'));
      },
    }),
  );
