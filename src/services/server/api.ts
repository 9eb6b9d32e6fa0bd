import {
  HttpClient,
  HttpErrorResponse,
  type HttpEvent,
  type HttpParameterCodec,
  HttpParams,
} from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { defer, finalize, map, type MonoTypeOperatorFunction, type Observable } from 'rxjs';
import { settings } from '../../settings/settings';
import { AppEvents, getEndOfStaleDataPeriod } from '../app-events';
import { resendWhenUserReturns } from './request-retries';

export type Query = Record<string, string | number | boolean>;

/** By default, Angular doesn't encode ";". Some servers would cut the value off there. */
const queryCodec: HttpParameterCodec = {
  encodeKey: encodeURIComponent,
  encodeValue: encodeURIComponent,
  decodeKey: decodeURIComponent,
  decodeValue: decodeURIComponent,
};
const toQuery = (params: Query) => new HttpParams({ fromObject: params, encoder: queryCodec });

/** Builds a server path and encodes each value as one segment: path`/podcast/${id}`. */
export const path = (pathParts: TemplateStringsArray, ...valuesToEncode: (string | number)[]): string =>
  String.raw({ raw: pathParts }, ...valuesToEncode.map((value) => encodeURIComponent(value)));

/** Angular sets this header only for requests with a body. Some servers also require it for requests without a body. */
const JSON_HEADERS = { 'Content-Type': 'application/json' };

/** Creates the error for a successful response with unexpected content, such as a proxy's error page. */
const createUnexpectedContentError = (response: unknown): Error =>
  new HttpErrorResponse({ status: 200, error: response });

/** Returns the rows of a response. For an empty list, some servers send `null` or an empty text. */
export function toRowsOrEmptyList<Row>(response: Row[] | '' | null | undefined): Row[] {
  if (response && !Array.isArray(response)) throw createUnexpectedContentError(response);
  return response || [];
}

class ApiCalls {
  private readonly http = inject(HttpClient);

  /**
   * `beginChange` runs when a POST, PUT or DELETE begins. It returns a function that runs when the request has ended.
   */
  constructor(private readonly beginChange: () => () => void = () => () => undefined) {}

  get<Result>(path: string, params: Query = {}): Observable<Result> {
    return this.http
      .get<Result>(settings.apiBaseUrl + path, { params: toQuery(params) })
      .pipe(resendWhenUserReturns);
  }

  getList<Row>(path: string, params?: Query): Observable<Row[]> {
    return this.get<Row[] | null>(path, params).pipe(map(toRowsOrEmptyList));
  }

  /** Treats an empty response as an error. Used for data that always exists, such as the user's profile. */
  getOrFailIfMissing<Result extends object>(path: string, params?: Query): Observable<Result> {
    return this.get<Result | null>(path, params).pipe(
      map((response) => {
        if (!response || (!Array.isArray(response) && !Object.keys(response).length))
          throw createUnexpectedContentError(response);
        return response;
      }),
    );
  }

  getText(path: string, params: Query = {}): Observable<string> {
    return this.http
      .get(settings.apiBaseUrl + path, { params: toQuery(params), responseType: 'text' })
      .pipe(resendWhenUserReturns);
  }

  getBlob(path: string): Observable<Blob> {
    return this.http.get(settings.apiBaseUrl + path, { responseType: 'blob' });
  }

  /** Loads a document that the server generates from the request's body. */
  postAndGetBlob(path: string, body: unknown = null): Observable<Blob> {
    return this.http.post(settings.apiBaseUrl + path, body, { headers: JSON_HEADERS, responseType: 'blob' });
  }

  post<Result>(path: string, body: unknown = null, params: Query = {}): Observable<Result> {
    return this.http
      .post<Result>(settings.apiBaseUrl + path, body, { params: toQuery(params) })
      .pipe(this.refreshPagesAfterRequest());
  }

  put<Result>(path: string, body: unknown = null, params: Query = {}): Observable<Result> {
    return this.http
      .put<Result>(settings.apiBaseUrl + path, body, { headers: JSON_HEADERS, params: toQuery(params) })
      .pipe(this.refreshPagesAfterRequest());
  }

  /** Sends a form and emits its upload progress. */
  upload<Result>(path: string, form: FormData): Observable<HttpEvent<Result>> {
    return this.http
      .post<Result>(settings.apiBaseUrl + path, form, {
        headers: { Accept: 'application/json' },
        observe: 'events',
        reportUploadProgress: true,
      })
      .pipe(
        // Reports the change only when the upload has ended. Refreshes wait while a change is being sent, and an upload
        // may take long.
        finalize(() => this.beginChange()()),
      );
  }

  /** Sends a request whose response is not JSON, or is not needed. */
  send(
    method: 'POST' | 'PUT' | 'DELETE',
    path: string,
    body: unknown = null,
    params: Query = {},
  ): Observable<string> {
    return this.http
      .request(method, settings.apiBaseUrl + path, {
        body,
        headers: method === 'POST' ? {} : JSON_HEADERS,
        params: toQuery(params),
        responseType: 'text',
      })
      .pipe(this.refreshPagesAfterRequest());
  }

  /**
   * Refreshes the displayed data when the request ends. A failed request also refreshes the data, because the server
   * may have made the change before the response was lost.
   */
  private refreshPagesAfterRequest<Value>(): MonoTypeOperatorFunction<Value> {
    return (response) => defer(() => response.pipe(finalize(this.beginChange())));
  }
}

/**
 * Sends requests to the company's server. Paths begin with "/", and query values are encoded.
 *
 * After each POST, PUT and DELETE, visible lists, details and counters refresh by themselves. Use `api.withoutRefresh`
 * for requests that change nothing on any page, such as searches by POST.
 *
 * `get`, `getList` and `getText` may send a request several times (see `resendWhenUserReturns`).
 */
@Service()
export class Api extends ApiCalls {
  readonly withoutRefresh = new ApiCalls();

  constructor() {
    const events = inject(AppEvents);
    super(() => {
      const releaseRefreshes = events.pauseRefreshes();
      events.sentChangeCount++;
      return () => {
        events.staleDataPeriodEnd = getEndOfStaleDataPeriod();
        // This event restarts the delay of a waiting refresh, so that the refresh also loads this change.
        events.publish('dataChanged');
        releaseRefreshes();
      };
    });
  }
}
