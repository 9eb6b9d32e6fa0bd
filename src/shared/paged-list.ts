import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { finalize, forkJoin, map, type Observable, Subscription } from 'rxjs';
import { GeneralStore } from '../platform/store';

/** A pull-to-refresh or endless-scroll element that spins until told. */
interface Completable {
  complete(): unknown;
}

interface PagedListOptions {
  /** Where the device keeps the rows, if it does, so that they show before the server has answered. */
  storedAs?: string | (() => string | undefined);
  /** Wait for the first `reload`. */
  idle?: boolean;
}

/**
 * The rows of a list that the server hands out page by page.
 * One request runs at a time, and a reload ends a running one, so rows never double or mix.
 */
export class PagedList<Row> {
  readonly rows = signal<readonly Row[]>([]);
  /** "loaded" only after a good answer: an empty list may then say that there is nothing. */
  readonly state = signal<'idle' | 'loading' | 'loaded' | 'failed'>('idle');

  private readonly destroyRef = inject(DestroyRef);
  private readonly store = inject(GeneralStore);
  private offset = 0;
  private running = Subscription.EMPTY;

  constructor(
    private readonly pageSize: number,
    private readonly load: (offset: number, pageSize: number) => Observable<Row[]>,
    private readonly options: PagedListOptions = {},
  ) {
    if (!options.idle) this.reload();
  }

  /** Asks for the first page again; the rows on show stay until it has come. */
  reload(refresher?: Completable | null): void {
    this.running.unsubscribe();
    if (this.state() === 'idle') void this.restore();
    this.state.set('loading');
    this.request(this.load(0, this.pageSize), this.pageSize, refresher, (page) => this.replace(page));
  }

  /** Asks again for every page on show, so that users find their place as they left it. */
  renew(): void {
    const count = Math.ceil(Math.min(this.offset, this.rows().length) / this.pageSize);
    if (count <= 1) return this.reload();
    this.running.unsubscribe();
    const pages = Array.from({ length: count }, (_, i) => this.load(i * this.pageSize, this.pageSize));
    const answer = forkJoin(pages).pipe(map((pages) => pages.flat()));
    this.request(answer, count * this.pageSize, null, (rows) => this.replace(rows));
  }

  next(scroll?: Completable | null): void {
    if (!this.running.closed) {
      void scroll?.complete();
      return;
    }
    // The rows on show may be the device's copy, and a failed reload may have left none.
    if (!this.offset || (this.state() === 'failed' && !this.rows().length)) return this.reload(scroll);
    const page = this.load(this.offset, this.pageSize);
    this.request(page, this.offset + this.pageSize, scroll, (page) =>
      this.change((rows) => [...rows, ...page]),
    );
  }

  /** Changes rows in place, such as after a like. */
  change(update: (rows: readonly Row[]) => readonly Row[]): void {
    this.rows.update(update);
    const key = this.storeKey();
    if (key) void this.store.set(key, this.rows()).catch(console.error);
  }

  /** Takes a row away that the server no longer has; its next page then begins one row earlier. */
  remove(isRemoved: (row: Row) => boolean): void {
    const { length } = this.rows();
    this.change((rows) => rows.filter((row) => !isRemoved(row)));
    this.offset = Math.max(0, this.offset - (length - this.rows().length));
  }

  /** Empties the list, such as before the first search. */
  clear(): void {
    this.running.unsubscribe();
    this.rows.set([]);
    this.state.set('idle');
  }

  private storeKey(): string | undefined {
    const { storedAs } = this.options;
    return typeof storedAs === 'function' ? storedAs() : storedAs;
  }

  private async restore(): Promise<void> {
    const key = this.storeKey();
    if (!key) return;
    const stored = await this.store.get<Row[]>(key).catch(() => undefined);
    if (stored && this.state() !== 'loaded') this.rows.set(stored);
  }

  private replace(rows: Row[]): void {
    if (JSON.stringify(rows) !== JSON.stringify(this.rows())) this.change(() => rows);
  }

  private request(
    answer: Observable<Row[]>,
    nextOffset: number,
    indicator: Completable | null | undefined,
    accept: (rows: Row[]) => void,
  ): void {
    this.running = answer
      .pipe(
        takeUntilDestroyed(this.destroyRef),
        finalize(() => void indicator?.complete()),
      )
      .subscribe({
        next: (rows) => {
          accept(rows);
          this.offset = nextOffset;
          this.state.set('loaded');
        },
        error: () => this.state.set('failed'),
      });
  }
}
