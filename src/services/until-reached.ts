import { HttpErrorResponse } from '@angular/common/http';
import {
  fromEvent,
  type MonoTypeOperatorFunction,
  pipe,
  race,
  retry,
  throwError,
  timeout,
  timer,
} from 'rxjs';
import { isUnreachable } from './busy';

/** A connection on which nothing moves for so long is lost, whatever the device says. */
export const STALLED = 60_000;
const LONGEST_PAUSE = 30_000;

/** Sends a request again until it reaches the server: as soon as the device is back online, else now and then. */
export const untilReached = <Value>(
  onLost?: () => void,
  stalled = STALLED,
): MonoTypeOperatorFunction<Value> =>
  pipe(
    timeout({ each: stalled, with: () => throwError(() => new HttpErrorResponse({ status: 0 })) }),
    retry({
      delay: (error, attempt) => {
        if (!isUnreachable(error)) return throwError(() => error as unknown);
        onLost?.();
        const pause = Math.min(LONGEST_PAUSE, 1_000 * 2 ** (attempt - 1));
        return race(timer(pause), fromEvent(window, 'online'));
      },
    }),
  );
