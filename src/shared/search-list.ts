import { type Signal, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import { SearchRequests } from './search-requests';

/** What a search field finds: the rows of the newest search, and whether one is under way. */
export class SearchList<Row> {
  readonly query = signal('');
  readonly rows = signal<readonly Row[]>([]);
  readonly searching: Signal<boolean>;

  private readonly requests = new SearchRequests<Row[]>((rows) => this.rows.set(rows));

  constructor(private readonly find: (text: string) => Observable<Row[]>) {
    this.searching = this.requests.searching;
  }

  /** Searches for the text as typed; a blank one leaves the rows as they are. */
  onInput(text: string): void {
    this.query.set(text);
    if (!text.trim()) {
      this.requests.cancel();
      return;
    }
    this.rows.set([]);
    this.requests.search(this.find(text));
  }

  clear(): void {
    this.requests.cancel();
    this.query.set('');
    this.rows.set([]);
  }
}
