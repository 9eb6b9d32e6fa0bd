import { HttpErrorResponse } from '@angular/common/http';
import {
  catchError,
  concat,
  defer,
  dematerialize,
  EMPTY,
  filter,
  finalize,
  fromEvent,
  materialize,
  merge,
  type MonoTypeOperatorFunction,
  type Observable,
  of,
  type OperatorFunction,
  pipe,
  race,
  retry,
  startWith,
  switchMap,
  take,
  throwError,
  throwIfEmpty,
  timeout,
  timer,
} from 'rxjs';
import { getEndOfStaleDataPeriod } from '../app-events';
import { isServerUnreachableError } from './server-errors';

/** A request without any progress for this long counts as lost, even if the device reports a connection. */
export const STALLED_REQUEST_TIMEOUT_MS = 60_000;
const MIN_WAIT_BEFORE_RESENDING_MS = 15_000;
const MIN_DELAY_BETWEEN_REQUEST_RETRIES_MS = 1_000;
const MAX_DELAY_BETWEEN_REQUEST_RETRIES_MS = 30_000;

/** Emits when the device is back online, and when the user returns to the app. */
const onlineOrReturned = merge(
  fromEvent(window, 'online'),
  fromEvent(document, 'visibilitychange').pipe(filter(() => !document.hidden)),
);

/**
 * Sends a request again when the user returns to the app or the device is back online, if there has been no response for
 * some time. A request that was sent in a dead spot, such as a lift, may never get one. Use this only for requests that
 * the server may receive twice without harm.
 */
export const resendWhenUserReturns = <Value>(request: Observable<Value>): Observable<Value> =>
  defer(() => {
    let resendAt = 0;
    let waitMs = MIN_WAIT_BEFORE_RESENDING_MS;
    return onlineOrReturned.pipe(
      filter(() => navigator.onLine),
      switchMap(() => timer(new Date(resendAt))),
      startWith(undefined),
      switchMap(() => {
        resendAt = Date.now() + waitMs;
        // Gives a slow server more time with each attempt.
        waitMs *= 2;
        return request.pipe(materialize());
      }),
      dematerialize(),
    );
  });

/** Angular reports a request without a response with the status 0. */
export const createServerUnreachableError = (): HttpErrorResponse => new HttpErrorResponse({ status: 0 });

/** Fails with the error for an unreachable server if no data arrives for `timeoutMs` milliseconds. */
export const failIfServerIsSilentFor = <Value>(timeoutMs: number): MonoTypeOperatorFunction<Value> =>
  timeout({ each: timeoutMs, with: () => throwError(createServerUnreachableError) });

/**
 * True if the server has rejected the request and would do so again. Excluded are an expired session (401, handled by
 * `AuthService`), a timeout (408) and too many requests (429).
 */
export const isPermanentServerRejection = (error: unknown): boolean =>
  error instanceof HttpErrorResponse &&
  error.status >= 400 &&
  error.status < 500 &&
  ![401, 408, 429].includes(error.status);

/** Repeats a request until it reaches the server. */
export const retryUntilServerIsReached = <Value>(
  onConnectionLost?: () => void,
  stalledTimeoutMs = STALLED_REQUEST_TIMEOUT_MS,
) => retryWhileErrorIsTemporary<Value>(isServerUnreachableError, onConnectionLost, stalledTimeoutMs);

/**
 * Repeats a request until the server accepts or rejects it. Used for permissions, because a lost connection must not
 * count as "no permission". If the server rejects the request, returns `valueIfRejected`, or throws the error if there
 * is no such value.
 */
export const retryUntilAcceptedOrRejected = <Value>(
  valueIfRejected?: Value,
): MonoTypeOperatorFunction<Value> =>
  pipe(
    // A single 403 may be a passing fault of the server, so the request is repeated once.
    retry({
      count: 1,
      delay: (error: HttpErrorResponse) => (error.status === 403 ? timer(1_000) : throwError(() => error)),
    }),
    retryWhileErrorIsTemporary(
      (error) => error instanceof HttpErrorResponse && !isPermanentServerRejection(error),
    ),
    catchError((error: unknown) =>
      valueIfRejected === undefined ? throwError(() => error) : of(valueIfRejected),
    ),
  );

/**
 * Searches the server's data for a change that was sent, but whose response was lost. Without this search, a second
 * attempt could create a duplicate, or undo the change.
 *
 * Until `staleDataPeriodEnd`, the server may return data without the change. So a search that fails or finds nothing is
 * repeated at that time. Emits the result of the last search, even if it does not contain the change.
 *
 * The change may also have been sent just before the user reloaded the app. So right after the start, the server's data
 * may be stale, too.
 */
export const searchForSentChange = <Found>(
  search: Observable<Found>,
  containsChange: (found: Found) => unknown,
  staleDataPeriodEnd: number,
): Observable<Found> =>
  defer(() => {
    // The time 0 is when the browser started to load the app.
    const lastSearchAt = Math.max(staleDataPeriodEnd, getEndOfStaleDataPeriod(0));
    if (performance.now() >= lastSearchAt) return search;
    const firstSearch = search.pipe(
      filter((found) => !!containsChange(found)),
      catchError(() => EMPTY),
    );
    const lastSearch = defer(() => timer(lastSearchAt - performance.now())).pipe(switchMap(() => search));
    return concat(firstSearch, lastSearch).pipe(take(1));
  });

/**
 * Ignores an error if the server has processed the request and only the response was lost.
 *
 * After an error, `currentData` is loaded from the server, and once more when the server no longer returns stale data.
 * If `containsResult` finds the result of the request in this data, the request counts as successful. `containsResult`
 * must not accept another user's change.
 *
 * `mayHaveSucceeded` selects the errors after which the data is checked. By default, these are only connection errors.
 * A request that starts while the device is offline can't reach the server, so its error is reported at once.
 */
export const ignoreErrorIfRequestSucceeded =
  <Value, Found>(
    currentData: Observable<Found>,
    containsResult: (found: Found) => unknown = () => true,
    mayHaveSucceeded: (error: unknown) => boolean = isServerUnreachableError,
  ): OperatorFunction<Value, Value | Found> =>
  (request) =>
    defer(() => {
      const isOffline = !navigator.onLine;
      return request.pipe(
        catchError((error: unknown) =>
          mayHaveSucceeded(error) && !isOffline
            ? searchForSentChange(currentData, containsResult, getEndOfStaleDataPeriod()).pipe(
                filter((found) => !!containsResult(found)),
                catchError(() => EMPTY),
                throwIfEmpty(() => error),
              )
            : throwError(() => error),
        ),
      );
    });

/** The pauses before a request is sent again after its response was lost. */
const PAUSES_BEFORE_RESENDING_MS = [0, 1_000, 2_000];

/**
 * Sends a request up to three more times if its response was lost. Use this only for requests that the server may
 * receive twice without harm. A request that starts while the device is offline is not sent again.
 */
export const resendIfResponseWasLost =
  <Value>(): MonoTypeOperatorFunction<Value> =>
  (request) =>
    defer(() => {
      const isOffline = !navigator.onLine;
      return request.pipe(
        retry({
          count: PAUSES_BEFORE_RESENDING_MS.length,
          delay: (error, attempt) =>
            isServerUnreachableError(error) && !isOffline
              ? timer(PAUSES_BEFORE_RESENDING_MS[attempt - 1])
              : throwError(() => error as unknown),
        }),
      );
    });

/**
 * Repeats a request after growing pauses of up to 30 seconds. When the device is back online or the user returns to the
 * app, the current pause ends at once, and the next one lasts one second again.
 */
export const retryWhileErrorIsTemporary =
  <Value>(
    isTemporary: (error: unknown) => boolean,
    onConnectionLost?: () => void,
    stalledTimeoutMs = STALLED_REQUEST_TIMEOUT_MS,
  ): MonoTypeOperatorFunction<Value> =>
  (request) =>
    defer(() => {
      let nextDelayMs = MIN_DELAY_BETWEEN_REQUEST_RETRIES_MS;
      const resets = onlineOrReturned.subscribe(() => (nextDelayMs = MIN_DELAY_BETWEEN_REQUEST_RETRIES_MS));
      return request.pipe(
        failIfServerIsSilentFor(stalledTimeoutMs),
        retry({
          delay: (error) => {
            if (!isTemporary(error)) return throwError(() => error as unknown);
            onConnectionLost?.();
            const delay = timer(nextDelayMs);
            nextDelayMs = Math.min(MAX_DELAY_BETWEEN_REQUEST_RETRIES_MS, 2 * nextDelayMs);
            return race(delay, onlineOrReturned);
          },
        }),
        finalize(() => resets.unsubscribe()),
      );
    });
