import { type HttpEvent, type HttpHandlerFn, type HttpRequest, HttpResponse } from '@angular/common/http';
import { type Observable, tap } from 'rxjs';

/** "None" is `null` for servers. The app's records leave it out, and their lists hold only what there is. */
export const answerWithoutNulls = (
  request: HttpRequest<unknown>,
  next: HttpHandlerFn,
): Observable<HttpEvent<unknown>> =>
  next(request).pipe(tap((event) => event instanceof HttpResponse && forgetNulls(event.body)));

export function forgetNulls(value: unknown): void {
  if (typeof value !== 'object' || value === null || value instanceof Blob) return;
  if (Array.isArray(value)) {
    const entries: unknown[] = value;
    // Among plain values, such as those of a chart, a gap has its place.
    if (entries.includes(null) && entries.every((entry) => typeof entry === 'object'))
      entries.splice(0, entries.length, ...entries.filter((entry) => entry !== null));
    entries.forEach(forgetNulls);
    return;
  }
  const record = value as Record<string, unknown>;
  for (const key in record) {
    if (record[key] === null) record[key] = undefined;
    else forgetNulls(record[key]);
  }
}
