import { effect, type ResourceRef, signal, untracked, type WritableSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Observable, of } from 'rxjs';
import { PagedList } from '../lists/paged-list';
import { whileVisible } from '../refresh-triggers';

const PAGE = 20;

interface RequestListOptions<Row> {
  /** Whether the list is for the user at all, such as for those who have a manager. */
  isOffered?: () => Observable<boolean>;
  /** The filter at the beginning; without one all are listed. */
  status?: string;
  /** Tells rows apart where the `id` does not, such as in a list of several kinds of requests. */
  key?: (row: Row) => unknown;
  /** See `PagedList`. */
  endsWithShortPage?: boolean;
  /** Hand `part` on as the call's query. */
  load: (part: { first: number; maxResults: number; status: string }) => Observable<Row[] | null>;
}

/** Requests that a manager decides. The list also refreshes when others send, withdraw or decide one. */
export class RequestList<Row> extends PagedList<Row> {
  /** Bind it to an `app-filter-button`; an empty one stands for all. */
  readonly status: WritableSignal<string>;
  readonly offer: ResourceRef<boolean | undefined>;

  constructor({ isOffered = () => of(true), status: first = '', load, ...options }: RequestListOptions<Row>) {
    const status = signal(first);
    const offer = rxResource({ stream: isOffered });
    super(
      PAGE,
      (first, maxResults) =>
        offer.hasValue() && offer.value() ? load({ first, maxResults, status: status() }) : undefined,
      options,
    );
    this.status = status;
    this.offer = offer;
    // Whoever chooses a filter wants to see the list.
    effect(() => {
      status();
      untracked(() => offer.error() && offer.reload());
    });
    whileVisible(() => this.refresh());
  }
}
