import { effect, type ResourceRef, signal, untracked, type WritableSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Observable, of } from 'rxjs';
import { PagedList } from '../lists/paged-list';
import { repeatWhilePageIsVisible } from '../refresh-triggers';

const REQUESTS_PER_PAGE = 20;

interface RequestListOptions<Row> {
  /** Returns whether the user can use the list. Some lists are only for users who have a manager. */
  isOffered?: () => Observable<boolean>;
  /** The initial filter. By default all requests are listed. */
  status?: string;
  /**
   * Returns a unique key for a row. Needed if the rows have no unique `id`, such as in a list with several kinds of
   * requests.
   */
  key?: (row: Row) => unknown;
  /** Loads a page of the list. `part` contains the query parameters. */
  load: (part: { first: number; maxResults: number; status: string }) => Observable<Row[] | null>;
}

/**
 * A list of requests that a manager approves or refuses. The list refreshes every 30 seconds, to show changes by other
 * people.
 */
export class RequestList<Row> extends PagedList<Row> {
  /** The selected filter, for an `app-filter-button`. An empty text stands for all requests. */
  readonly status: WritableSignal<string>;
  /** Loads whether the user can use this list. */
  readonly offer: ResourceRef<boolean | undefined>;

  constructor({ isOffered = () => of(true), status: first = '', load, ...options }: RequestListOptions<Row>) {
    const status = signal(first);
    const offer = rxResource({ stream: isOffered });
    super(
      REQUESTS_PER_PAGE,
      (first, maxResults) =>
        offer.hasValue() && offer.value() ? load({ first, maxResults, status: status() }) : undefined,
      options,
    );
    this.status = status;
    this.offer = offer;
    // If the app could not load whether the user can use this list, it tries again when the user selects a filter.
    effect(() => {
      status();
      untracked(() => offer.error() && offer.reload());
    });
    repeatWhilePageIsVisible(() => this.refresh());
  }
}
