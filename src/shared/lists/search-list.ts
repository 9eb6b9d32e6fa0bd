import { type Signal, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import { SearchRequests } from './search-requests';

/** What a search field finds: the rows of the newest search, and whether one is under way. */
export class SearchList<Row> {
  readonly query = signal('');
  readonly rows = signal<readonly Row[]>([]);
  readonly searching: Signal<boolean>;
  readonly failed: Signal<boolean>;
  /** The server has answered that there is nothing for the text as it stands; a failure says no such thing. */
  readonly foundNone = signal(false);

  private readonly requests = new SearchRequests<Row[] | null>((rows) => {
    this.rows.set(rows ?? []);
    this.foundNone.set(!rows?.length);
  });

  constructor(private readonly find: (text: string) => Observable<Row[] | null>) {
    this.searching = this.requests.searching;
    this.failed = this.requests.failed;
  }

  /** Searches for the text as typed; a blank one leaves the rows as they are. */
  onInput(text: string): void {
    this.query.set(text);
    if (!text.trim()) {
      this.requests.cancel();
      return;
    }
    this.rows.set([]);
    this.search();
  }

  /** Searches again, such as with another filter. */
  search(): void {
    this.foundNone.set(false);
    this.requests.search(this.find(this.query()));
  }

  clear(): void {
    this.requests.cancel();
    this.query.set('');
    this.rows.set([]);
    this.foundNone.set(false);
  }
}
