import {
  afterNextRender,
  computed,
  DestroyRef,
  effect,
  inject,
  Injector,
  signal,
  untracked,
} from '@angular/core';
import {
  EMPTY,
  finalize,
  last,
  map,
  mergeMap,
  type Observable,
  of,
  range,
  Subscription,
  switchMap,
  timer,
} from 'rxjs';
import { toComparableText } from '../../records/file-address';
import { toRows } from '../../services/api';
import { getStaleReadsEnd } from '../../services/app-events';
import { isNotFound } from '../../services/busy';
import { retryUntilReached } from '../../services/request-retries';
import { onRefresh } from '../refresh-triggers';
import { StoredRows } from './stored-rows';

/** Ionic's pull-to-refresh or infinite-scroll element, whose spinner runs until `complete` is called. */
interface LoadingIndicator {
  complete(): unknown;
}

interface PagedListOptions<Row> {
  /** The storage key under which the device keeps the first rows, to display them before the server responds. */
  storageKey?: string | (() => string | undefined);
  /** Identifies a row if its `id` doesn't, as in a list with several kinds of content. */
  key?(row: Row): unknown;
  /**
   * Hides the rows at once when the filter or search text changes. For lists in which staff act upon rows: they must not act
   * upon a row of the previous filter.
   */
  hidesPreviousRows?: boolean;
}

/** The page size of a list that the server returns in a single response. */
export const ALL_ROWS = Infinity;

const MAX_PAGES_TO_REFRESH = 5;
const MAX_STORED_PAGES = 5;

/** Browsers open six connections to a server. Some stay free for what the user does next. */
const MAX_PARALLEL_REQUESTS = 3;

/** The rows of the previous filter or search text stay visible for this long while the new ones load. */
const KEEP_PREVIOUS_ROWS_MS = 500;

/**
 * The rows of a list that the server returns page by page.
 *
 * - `load` requests a page. The list loads by itself, and again when a signal changes that `load` reads, such as a filter or
 *   a search text. While `load` returns undefined, the list is "idle" and empty.
 * - `state` is about the first page: "loading", then "loaded" or "failed". After a failure the rows stay, and
 *   `app-list-status` offers to try again. `nextPage` says the same about the page after the last row.
 * - `refresh` runs after each change that the user makes in the app, and when the user returns. It replaces the rows near the
 *   viewport. The other rows refresh when the user scrolls to them.
 * - `change` and `remove` update rows in place. Refreshes then wait until the server returns no stale data.
 *
 * Always true: one page is loaded at a time, a reload cancels all other requests, and no row is in the list twice.
 */
export class PagedList<Row> {
  readonly rows = signal<readonly Row[]>([]);
  readonly state = signal<'idle' | 'loading' | 'loaded' | 'failed'>('idle');
  /** The rows as the server returned them. Undefined while only stored rows or those of the previous filter are displayed. */
  readonly loadedRows = computed(() => (this.state() === 'loaded' ? this.rows() : undefined));
  /** The reason for the state "failed". */
  readonly error = signal<unknown>(undefined);
  /** The page after the last row. */
  private readonly nextPage = signal<'available' | 'failed' | 'none'>('available');
  readonly hasNextPageFailed = computed(() => this.nextPage() === 'failed');
  readonly hasNextPage = computed(() => this.nextPage() !== 'none');
  /** Increases when a new row is at the top of the list and the page must scroll there. */
  readonly scrollToTopRequests = signal(0);
  /** The server returns the whole list in a single response. */
  readonly hasAllRows: boolean;
  /** The indexes of the rows near the viewport, set by `*row`. A list that is drawn without `*row` has none. */
  readonly displayed = signal<{ start: number; end: number } | undefined>(undefined);

  private readonly requestRows: (offset: number, pageSize: number) => Observable<Row[]> | undefined;
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly storedRows: StoredRows<Row>;
  /** The offset of the next page; 0 until the server has responded. */
  private nextPageOffset = 0;
  /** The server has returned more rows than requested, and returns no further pages. */
  private ignoresPageSize = false;
  private loadingRequest = Subscription.EMPTY;
  private refreshRequest = Subscription.EMPTY;
  /** Runs while rows of the previous filter or search text are displayed. */
  private previousRowsTimer?: ReturnType<typeof setTimeout>;
  /** Until this time a refresh could undo a change in place. */
  private staleUntil = 0;
  /** The keys of rows that were loaded before the last change. */
  private readonly outdatedKeys = signal<ReadonlySet<unknown>>(new Set());

  constructor(
    private readonly pageSize: number,
    load: (offset: number, pageSize: number) => Observable<Row[] | null> | undefined,
    private readonly options: PagedListOptions<Row> = {},
  ) {
    this.hasAllRows = pageSize === ALL_ROWS;
    this.requestRows = (...part) => load(...part)?.pipe(map(toRows));
    const { storageKey } = options;
    const readStorageKey = () => (typeof storageKey === 'function' ? untracked(storageKey) : storageKey);
    this.storedRows = new StoredRows(readStorageKey, MAX_STORED_PAGES * pageSize);
    effect(() => {
      const response = this.requestRows(0, this.pageSize);
      untracked(() => this.loadAnew(response));
    });
    onRefresh(() => this.refresh());
    effect(() => {
      const { start, end } = this.displayed() ?? { start: 0, end: 0 };
      const outdated = this.outdatedKeys();
      const isOutdated = (row: Row) => outdated.has(this.key(row));
      if (outdated.size && this.rows().slice(start, end).some(isOutdated))
        untracked(() => this.refreshRequest.closed && this.refreshDisplayed());
    });
    this.destroyRef.onDestroy(() => {
      this.cancelRequests();
      this.keepRows();
    });
  }

  /** Loads the first page again. The rows stay visible until the server has responded. */
  reload(refresher?: LoadingIndicator | null): void {
    this.loadFirstPage(this.requestPage(0), refresher);
  }

  /** Reloads the list and scrolls to its top, where the user's new record is. */
  showNewest(refresher?: LoadingIndicator): void {
    this.reload(refresher);
    this.scrollToTopRequests.update((count) => count + 1);
  }

  /** Refreshes the list without a loading indicator. */
  refresh(delay = 0): void {
    if (!this.loadingRequest.closed) return this.loadingRequest.add(() => this.refresh());
    if (this.state() === 'idle') return;
    if (!this.nextPageOffset) return this.reload();
    this.outdatedKeys.set(this.toKeys(this.rows()));
    this.refreshDisplayed(delay);
  }

  /** Loads the page after the last row. */
  loadNextPage(scroll?: LoadingIndicator | null): void {
    if (!this.loadingRequest.closed) return this.loadingRequest.add(() => this.completeIndicator(scroll));
    // Only stored rows are displayed.
    if (!this.nextPageOffset) return this.reload(scroll);
    const response = this.nextPageOffset === ALL_ROWS ? undefined : this.requestPage(this.nextPageOffset);
    if (!response) {
      this.nextPage.set('none');
      return void scroll?.complete();
    }
    this.forgetFailedPage();
    this.loadingRequest = response.pipe(finalize(() => this.completeIndicator(scroll))).subscribe({
      next: (page) => {
        if (!page.length) return this.nextPage.set('none');
        const added = this.findNewRows(this.rows(), page);
        this.append(added);
        this.nextPageOffset += this.pageSize;
        // Others have added so many rows that the whole page was in the list already. The user waits for the page after it.
        if (!added.length && this.nextPageOffset <= this.rows().length)
          queueMicrotask(() => this.loadNextPage());
      },
      error: () => this.nextPage.set('failed'),
    });
  }

  /** Changes rows in place, such as after a like. */
  changeRows(update: (rows: readonly Row[]) => readonly Row[]): void {
    this.staleUntil = getStaleReadsEnd();
    this.setRows(update);
  }

  /** Removes rows that the server has deleted. */
  removeRows(isRemoved: (row: Row) => boolean): void {
    const rows = this.rows().filter((row) => !isRemoved(row));
    this.nextPageOffset = Math.max(0, this.nextPageOffset - (this.rows().length - rows.length));
    this.changeRows(() => rows);
  }

  /** Returns what identifies the row. */
  key(row: Row): unknown {
    return this.options.key ? this.options.key(row) : ((row as { id?: unknown }).id ?? toComparableText(row));
  }

  private refreshDisplayed(delay = 0): void {
    const before = this.rows();
    const { from, count } = this.findPagesToRefresh();
    const pages: Row[][] = [];
    this.refreshRequest.unsubscribe();
    // Several events may request a refresh at the same time: the timer turns them into one.
    this.refreshRequest = timer(Math.max(delay, this.staleUntil - performance.now()))
      .pipe(
        switchMap(() => range(0, count)),
        mergeMap(
          (i) =>
            (this.requestPage(from + (i && i * this.pageSize)) ?? of([])).pipe(
              map((page) => (pages[i] = page)),
            ),
          MAX_PARALLEL_REQUESTS,
        ),
        last(),
        retryUntilReached(),
      )
      .subscribe({
        next: () => {
          // The response may lack what the user has changed meanwhile.
          if (this.rows() !== before) return this.refresh(1_000);
          this.state.set('loaded');
          this.replaceRefreshed(from, pages);
        },
        error: (error) => {
          this.outdatedKeys.set(new Set());
          // The record that the list belongs to may have been deleted.
          if (isNotFound(error)) this.showError(error);
          else console.error(error);
        },
      });
  }

  /** Finds the pages with the displayed rows. `from` is the offset of the first one. */
  private findPagesToRefresh(): { from: number; count: number } {
    const length = Math.max(this.nextPageOffset, this.rows().length);
    const { start, end } = this.displayed() ?? { start: 0, end: length };
    if (this.hasAllRows || this.ignoresPageSize) return { from: 0, count: 1 };
    // The row before the displayed ones shows whether the first of them still follows it or was deleted.
    const from = end <= this.pageSize ? 0 : Math.max(0, start - 1);
    const count = Math.ceil((end - from) / this.pageSize);
    return { from, count: Math.min(Math.max(1, count), MAX_PAGES_TO_REFRESH) };
  }

  /** Replaces the rows from the offset `from` on with the refreshed pages. The rows before and after them stay. */
  private replaceRefreshed(from: number, pages: readonly Row[][]): void {
    const before = this.rows();
    const refreshed = pages.reduce<readonly Row[]>(
      (rows, page) => [...rows, ...this.findNewRows(rows, page)],
      [],
    );
    const indexes = new Map(before.map((row, index) => [this.key(row), index]));
    const known = refreshed.map((row) => indexes.get(this.key(row))).filter((index) => index !== undefined);
    // All displayed rows have been pushed to later pages: the list begins again with the newest rows.
    if (from && !known.length) return this.reload();

    const nextOffset = from + pages.length * this.pageSize;
    const isLastPageFull = pages[pages.length - 1].length === this.pageSize;
    const isContinued = isLastPageFull || Math.max(this.nextPageOffset, before.length) > nextOffset;
    const refreshedKeys = this.toKeys(refreshed);
    const listOthers = (start: number, end?: number) =>
      before.slice(start, end).filter((row) => !refreshedKeys.has(this.key(row)));
    const rowsBefore = from ? listOthers(0, known[0]) : [];
    const rowsAfter = isContinued && known.length ? listOthers(known[known.length - 1] + 1) : [];
    const rows = [...rowsBefore, ...refreshed, ...rowsAfter];

    // A row at `from` that is missing in the response was deleted or has moved to the page before.
    const requested = before.slice(from && from + 1, Math.max(nextOffset, this.displayed()?.end ?? 0));
    const current = new Set([...refreshedKeys, ...this.toKeys(requested)]);
    this.outdatedKeys.update((keys) => new Set([...keys].filter((key) => !current.has(key))));
    if (JSON.stringify(rows) === JSON.stringify(before)) return;
    this.setRows(() => rows);
    // If others have deleted rows, the next page begins earlier.
    this.nextPageOffset =
      from || (isContinued && known.length)
        ? Math.min(this.nextPageOffset, this.nextPageOffset + rows.length - before.length)
        : nextOffset;
    if (isContinued) this.nextPage.set('available');
  }

  /** Returns the rows of the next page without those in the list: if others have added rows, pages overlap. */
  private findNewRows(rows: readonly Row[], page: readonly Row[]): readonly Row[] {
    const known = this.toKeys(rows);
    return page.slice(page.map((row) => known.has(this.key(row))).lastIndexOf(true) + 1);
  }

  private toKeys(rows: readonly Row[]): Set<unknown> {
    return new Set(rows.map((row) => this.key(row)));
  }

  private append(added: readonly Row[]): void {
    if (!added.length) return;
    const areAllStored = this.rows().length >= MAX_STORED_PAGES * this.pageSize;
    this.rows.update((rows) => [...rows, ...added]);
    if (!areAllStored) this.storedRows.writeLater(this.rows());
  }

  private setRows(update: (rows: readonly Row[]) => readonly Row[]): void {
    this.rows.update(update);
    this.storedRows.write(untracked(this.rows));
  }

  private requestPage(offset: number): Observable<Row[]> | undefined {
    return untracked(() => this.requestRows(offset, this.pageSize));
  }

  /** Loads the list for the first time, or for another filter, search text or parent. */
  private loadAnew(response: Observable<Row[]> | undefined): void {
    this.nextPageOffset = 0;
    this.storedRows.forgetKey();
    // If the server responds quickly, the new rows replace the previous ones without an empty list between them.
    if (this.options.hidesPreviousRows) this.rows.set([]);
    else if (this.rows().length)
      this.previousRowsTimer ??= setTimeout(() => this.hidePreviousRows(), KEEP_PREVIOUS_ROWS_MS);
    if (!response) this.hidePreviousRows();
    else
      this.storedRows.restore((rows) => {
        this.keepRows();
        this.rows.set(rows);
      });
    this.loadFirstPage(response);
  }

  private loadFirstPage(response: Observable<Row[]> | undefined, refresher?: LoadingIndicator | null): void {
    this.cancelRequests();
    this.forgetFailedPage();
    this.state.set(response ? 'loading' : 'idle');
    this.loadingRequest = (response ?? EMPTY)
      .pipe(finalize(() => this.completeIndicator(refresher)))
      .subscribe({
        next: (page) => {
          this.keepRows();
          this.outdatedKeys.set(new Set());
          this.storedRows.useCurrentKey();
          if (JSON.stringify(page) !== JSON.stringify(this.rows())) this.setRows(() => page);
          this.nextPageOffset = this.pageSize;
          this.ignoresPageSize = page.length > this.pageSize;
          this.nextPage.set(page.length ? 'available' : 'none');
          this.state.set('loaded');
        },
        error: (error) => {
          this.hidePreviousRows();
          this.showError(error);
        },
      });
  }

  private forgetFailedPage(): void {
    if (this.hasNextPageFailed()) this.nextPage.set('available');
  }

  private showError(error: unknown): void {
    this.error.set(error);
    this.state.set('failed');
  }

  private completeIndicator(indicator?: LoadingIndicator | null): void {
    if (!indicator) return;
    if (this.destroyRef.destroyed) return void indicator.complete();
    // An infinite scroll that completes before the new rows are drawn requests another page at once.
    afterNextRender({ read: () => void indicator.complete() }, { injector: this.injector });
  }

  private cancelRequests(): void {
    this.loadingRequest.unsubscribe();
    this.refreshRequest.unsubscribe();
  }

  /** The displayed rows belong to the current filter and search text. */
  private keepRows(): void {
    clearTimeout(this.previousRowsTimer);
    this.previousRowsTimer = undefined;
  }

  /** Removes the rows of the previous filter or search text if they are still displayed. */
  private hidePreviousRows(): void {
    if (this.previousRowsTimer === undefined) return;
    this.keepRows();
    this.rows.set([]);
  }
}
