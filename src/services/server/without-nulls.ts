import { type HttpEvent, type HttpHandlerFn, type HttpRequest, HttpResponse } from '@angular/common/http';
import { type Observable, tap } from 'rxjs';

/**
 * Removes null from responses. The server sends null for missing fields and records, but the app only checks for
 * undefined.
 */
export const removeNullsFromResponse = (
  request: HttpRequest<unknown>,
  next: HttpHandlerFn,
): Observable<HttpEvent<unknown>> =>
  next(request).pipe(tap((event) => event instanceof HttpResponse && removeNullsFromRecord(event.body)));

export function removeNullsFromRecord(value: unknown): void {
  if (typeof value !== 'object' || value === null || value instanceof Blob) return;
  if (Array.isArray(value)) {
    const entries: unknown[] = value;
    // Lists of numbers keep null. If it was removed, the other values of a chart would move to the wrong place.
    if (entries.includes(null) && entries.every((entry) => typeof entry === 'object'))
      entries.splice(0, entries.length, ...entries.filter((entry) => entry !== null));
    entries.forEach(removeNullsFromRecord);
    return;
  }
  const record = value as Record<string, unknown>;
  for (const key in record) {
    if (record[key] === null) record[key] = undefined;
    else removeNullsFromRecord(record[key]);
  }
}
