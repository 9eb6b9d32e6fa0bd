import { type Signal, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import { SearchRequests } from './search-requests';

/** The text of a search field and its results. A new search cancels the previous search. */
export class SearchList<Row> {
  readonly query = signal('');
  readonly rows = signal<readonly Row[]>([]);
  readonly searching: Signal<boolean>;
  readonly failed: Signal<boolean>;
  /** True if the last search was successful but found nothing. */
  readonly hasSearchFoundNothing = signal(false);

  private readonly requests = new SearchRequests<Row[] | null>((rows) => {
    this.rows.set(rows ?? []);
    this.hasSearchFoundNothing.set(!rows?.length);
  });

  constructor(private readonly requestResults: (text: string) => Observable<Row[] | null>) {
    this.searching = this.requests.searching;
    this.failed = this.requests.failed;
  }

  /** Searches for the text in the field. An empty text cancels the search and keeps the displayed rows. */
  onInput(text: string): void {
    this.query.set(text);
    if (!text.trim()) {
      this.requests.cancel();
      return;
    }
    this.rows.set([]);
    this.search();
  }

  /** Repeats the search, for example after the user has changed a filter. */
  search(): void {
    this.hasSearchFoundNothing.set(false);
    this.requests.sendSearchRequest(this.requestResults(this.query()));
  }

  clearTextAndResults(): void {
    this.requests.cancel();
    this.query.set('');
    this.rows.set([]);
    this.hasSearchFoundNothing.set(false);
  }
}
