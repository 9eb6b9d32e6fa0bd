import { HttpClient, HttpErrorResponse, type HttpEvent } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { defer, finalize, map, type MonoTypeOperatorFunction, type Observable } from 'rxjs';
import { settings } from '../settings/settings';
import { AppEvents } from './app-events';

export type Query = Record<string, string | number | boolean>;

/** A server path whose values are each encoded as one segment: path`/podcast/${id}`. */
export const path = (texts: TemplateStringsArray, ...values: (string | number)[]): string =>
  String.raw({ raw: texts }, ...values.map((value) => encodeURIComponent(value)));

/** Angular adds it only to a body. Without one, servers may still insist on it: for PUT, DELETE and documents. */
const json = { 'Content-Type': 'application/json' };

/** An answer of another kind than the one asked for is a failure, whatever its status says. */
const odd = (answer: unknown): Error => new HttpErrorResponse({ status: 200, error: answer });

/** The rows of a response. Where there are none, servers may send `null` or an empty text. */
export function toRows<Row>(answer: Row[] | '' | null | undefined): Row[] {
  if (answer && !Array.isArray(answer)) throw odd(answer);
  return answer || [];
}

class ApiCalls {
  private readonly http = inject(HttpClient);

  /** `beginChange` runs when a POST, PUT or DELETE begins. The function that it returns runs when the response has come. */
  constructor(private readonly beginChange: () => () => void = () => () => undefined) {}

  get<Answer>(path: string, params: Query = {}): Observable<Answer> {
    return this.http.get<Answer>(settings.apiBaseUrl + path, { params });
  }

  getList<Row>(path: string, params?: Query): Observable<Row[]> {
    return this.get<Row[] | null>(path, params).pipe(map(toRows));
  }

  /** For what everybody has, so that "nothing" is a failure, and so is an empty record. */
  getExisting<Answer extends object>(path: string, params?: Query): Observable<Answer> {
    return this.get<Answer | null>(path, params).pipe(
      map((answer) => {
        if (!answer || (!Array.isArray(answer) && !Object.keys(answer).length)) throw odd(answer);
        return answer;
      }),
    );
  }

  getText(path: string, params: Query = {}): Observable<string> {
    return this.http.get(settings.apiBaseUrl + path, { params, responseType: 'text' });
  }

  getBlob(path: string): Observable<Blob> {
    return this.http.get(settings.apiBaseUrl + path, { responseType: 'blob' });
  }

  /** For documents that the server makes of what it is sent. */
  postForBlob(path: string, body: unknown = null): Observable<Blob> {
    return this.http.post(settings.apiBaseUrl + path, body, { headers: json, responseType: 'blob' });
  }

  post<Answer>(path: string, body: unknown = null, params: Query = {}): Observable<Answer> {
    return this.http.post<Answer>(settings.apiBaseUrl + path, body, { params }).pipe(this.asChange());
  }

  put<Answer>(path: string, body: unknown = null, params: Query = {}): Observable<Answer> {
    return this.http
      .put<Answer>(settings.apiBaseUrl + path, body, { headers: json, params })
      .pipe(this.asChange());
  }

  /** Sends a form and tells how far it is. */
  upload<Answer>(path: string, form: FormData): Observable<HttpEvent<Answer>> {
    return this.http
      .post<Answer>(settings.apiBaseUrl + path, form, {
        headers: { Accept: 'application/json' },
        observe: 'events',
        reportUploadProgress: true,
      })
      .pipe(
        // Uploads may take minutes and must not delay refreshes for so long.
        finalize(() => this.beginChange()()),
      );
  }

  /** For calls whose answer is no JSON, or does not matter. */
  send(
    method: 'POST' | 'PUT' | 'DELETE',
    path: string,
    body: unknown = null,
    params: Query = {},
  ): Observable<string> {
    return this.http
      .request(method, settings.apiBaseUrl + path, {
        body,
        headers: method === 'POST' ? {} : json,
        params,
        responseType: 'text',
      })
      .pipe(this.asChange());
  }

  /** Also after a failure: the response may have been lost, or the server refused because of someone else's change. */
  private asChange<Value>(): MonoTypeOperatorFunction<Value> {
    return (response) =>
      defer(() => {
        const end = this.beginChange();
        return response.pipe(finalize(end));
      });
  }
}

/**
 * The company's server. Paths begin with "/"; query values are encoded; bodies go as JSON.
 *
 * After each POST, PUT and DELETE, the visible lists, details and counters refresh by themselves. Calls that change nothing
 * on any screen, such as searches by POST, are made with `api.withoutRefresh`.
 */
@Service()
export class Api extends ApiCalls {
  readonly withoutRefresh = new ApiCalls();

  constructor() {
    const events = inject(AppEvents);
    super(() => {
      const releaseRefreshes = events.holdRefreshes();
      return () => {
        // A refresh that was waiting for this change now begins anew.
        events.publish('reloadPage');
        releaseRefreshes();
      };
    });
  }
}
