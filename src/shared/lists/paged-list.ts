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
import { getEndOfStaleDataPeriod } from '../../services/app-events';
import { toRowsOrEmptyList } from '../../services/server/api';
import { retryUntilServerIsReached } from '../../services/server/request-retries';
import { isNotFoundError } from '../../services/server/server-errors';
import { onRefresh, onReturnToPage } from '../refresh-triggers';
import { PartialRefresh } from './partial-refresh';
import { StoredRows } from './stored-rows';
import type { RowList } from './virtual-rows';

/** Ionic's element for pull-to-refresh or infinite scroll. It shows a spinner until `complete` is called. */
interface LoadingIndicator {
  complete(): unknown;
}

interface PagedListOptions<Row> {
  /** The key for storing the first rows on the device. The stored rows are displayed until the server responds. */
  storageKey?: string | (() => string | undefined);
  /**
   * Returns a unique key for a row. Needed if the rows have no unique `id`, such as in a list with posts and articles.
   */
  key?(row: Row): unknown;
  /**
   * Hides the old rows as soon as the user changes the filter. Check-in lists need this, so that staff can't check in a
   * person from the previous list.
   */
  hidesPreviousRows?: boolean;
  /**
   * If true, the list doesn't refresh when the user returns to the page. For pages that thousands of people browse at
   * the same time, such as the programme of a conference.
   */
  skipsRefreshOnReturn?: boolean;
}

/** The page size of a list that the server returns in a single response. */
export const PAGE_SIZE_FOR_ALL_ROWS = Infinity;

const MAX_PAGES_STORED_ON_DEVICE = 5;

/** Browsers allow six connections to a server. A refresh uses only three, so that other requests don't have to wait. */
const MAX_PARALLEL_REFRESH_REQUESTS = 3;

/**
 * When the user changes the filter, the old rows stay visible for up to this many milliseconds while the new rows load.
 */
const DELAY_BEFORE_HIDING_OLD_ROWS_MS = 500;

/**
 * The rows of a list that the server returns page by page.
 *
 * - The constructor's `load` requests a page. The list loads by itself, and loads again when a signal in `load`
 *   changes, such as a filter. If `load` returns undefined, the list is "idle" and empty.
 * - `state` describes the request for the first page. If this request fails, the rows stay visible.
 * - `refresh` runs after each change that the user makes in the app, and when the user returns to the app or to the
 *   page. Visible rows are refreshed first, all other rows when the user scrolls to them.
 * - `changeRows` and `removeRows` change the displayed rows at once, such as after a like. The next refresh then waits
 *   a few seconds, because the server may still return the old data.
 *
 * The list loads one page at a time and never contains a row twice. A reload cancels all other requests.
 */
export class PagedList<Row> implements Required<RowList<Row>> {
  readonly rows = signal<readonly Row[]>([]);
  readonly state = signal<'idle' | 'loading' | 'loaded' | 'failed'>('idle');
  /**
   * The rows from the server, or undefined until the server has responded. Meanwhile, `rows` may contain outdated rows.
   */
  readonly loadedRows = computed(() => (this.state() === 'loaded' ? this.rows() : undefined));
  /** The error if `state` is "failed". */
  readonly error = signal<unknown>(undefined);
  /** Whether the server has more rows. "failed" means that the last attempt to load more rows has failed. */
  private readonly nextPageStatus = signal<'available' | 'failed' | 'none'>('available');
  readonly hasNextPageFailed = computed(() => this.nextPageStatus() === 'failed');
  readonly hasNextPage = computed(() => this.nextPageStatus() !== 'none');
  /**
   * Increases each time the page must scroll to the top of the list, for example to show a row that the user has added.
   */
  readonly scrollToTopRequestCount = signal(0);
  /** The server returns the whole list in a single response. */
  readonly hasSinglePage: boolean;
  /** The indexes of the rows near the viewport. Undefined if the page's template draws all rows, without `*row`. */
  readonly displayedRowRange = signal<{ start: number; end: number } | undefined>(undefined);

  private readonly requestRows: (offset: number, pageSize: number) => Observable<Row[]> | undefined;
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly storedRows: StoredRows<Row>;
  private readonly partialRefresh: PartialRefresh<Row>;
  /** The offset of the next page, or 0 until the server has responded. */
  private nextPageOffset = 0;
  /**
   * True if the server has returned more rows than requested. The response then counts as the whole list, unless a later
   * response contains more rows.
   */
  private serverIgnoresPageSize = false;
  private loadingRequest = Subscription.EMPTY;
  private refreshRequest = Subscription.EMPTY;
  /** Hides the rows of the previous filter if the new rows take too long to load. */
  private previousRowsTimer?: ReturnType<typeof setTimeout>;
  /** Until this time, the server may return the rows without the user's last change. */
  private staleDataPeriodEnd = 0;
  /** The keys of the rows that will be refreshed when the user scrolls to them. */
  private readonly outdatedRowKeys = signal<ReadonlySet<unknown>>(new Set());

  constructor(
    private readonly pageSize: number,
    load: (offset: number, pageSize: number) => Observable<Row[] | null> | undefined,
    private readonly options: PagedListOptions<Row> = {},
  ) {
    this.hasSinglePage = pageSize === PAGE_SIZE_FOR_ALL_ROWS;
    this.requestRows = (...part) => load(...part)?.pipe(map(toRowsOrEmptyList));
    const { storageKey } = options;
    const readStorageKey = () => (typeof storageKey === 'function' ? untracked(storageKey) : storageKey);
    this.storedRows = new StoredRows(readStorageKey, MAX_PAGES_STORED_ON_DEVICE * pageSize);
    this.partialRefresh = new PartialRefresh(pageSize, this);
    effect(() => {
      const response = this.requestRows(0, this.pageSize);
      untracked(() => this.loadRowsForNewFilter(response));
    });
    onRefresh(() => this.refresh());
    if (!options.skipsRefreshOnReturn) onReturnToPage(() => this.state() !== 'loading' && this.refresh());
    effect(() => {
      const { start, end } = this.displayedRowRange() ?? { start: 0, end: 0 };
      const outdated = this.outdatedRowKeys();
      const isOutdated = (row: Row) => outdated.has(this.key(row));
      if (outdated.size && this.rows().slice(start, end).some(isOutdated))
        untracked(() => this.refreshRequest.closed && this.refreshDisplayedRows());
    });
    this.destroyRef.onDestroy(() => {
      this.cancelLoadAndRefreshRequests();
      this.keepRowsOfPreviousFilter();
    });
  }

  /** Loads the first page again. The rows stay visible until the server has responded. */
  reload(refresher?: LoadingIndicator | null): void {
    this.loadFirstPage(this.requestPage(0), refresher);
  }

  /** Reloads the list and scrolls to its top, to show a row that the user has added. */
  reloadAndScrollToTop(refresher?: LoadingIndicator): void {
    this.reload(refresher);
    this.scrollToTopRequestCount.update((count) => count + 1);
  }

  /** Refreshes the list without a loading indicator. */
  refresh(delay = 0): void {
    // If a request is running, the refresh waits until it has ended. The refresh is no longer needed if a reload has
    // cancelled the request, because the whole list is then loading again.
    if (!this.loadingRequest.closed)
      return this.loadingRequest.add(() =>
        queueMicrotask(() => this.state() !== 'loading' && this.refresh()),
      );
    if (this.state() === 'idle' || this.destroyRef.destroyed) return;
    if (!this.nextPageOffset) return this.reload();
    this.outdatedRowKeys.set(this.partialRefresh.toRowKeys(this.rows()));
    this.refreshDisplayedRows(delay);
  }

  loadNextPage(scroll?: LoadingIndicator | null): void {
    if (!this.loadingRequest.closed)
      return this.loadingRequest.add(() => this.completeLoadingIndicator(scroll));
    // If the first page has not been loaded yet, loads the first page.
    if (!this.nextPageOffset) return this.reload(scroll);
    const response =
      this.nextPageOffset === PAGE_SIZE_FOR_ALL_ROWS ? undefined : this.requestPage(this.nextPageOffset);
    if (!response) {
      this.nextPageStatus.set('none');
      return void scroll?.complete();
    }
    this.allowRetryOfNextPage();
    this.loadingRequest = response.pipe(finalize(() => this.completeLoadingIndicator(scroll))).subscribe({
      next: (page) => {
        if (!page.length) return this.nextPageStatus.set('none');
        const before = this.rows();
        const rows = this.partialRefresh.appendPage(before, page);
        const hasNewRows = rows !== before;
        if (hasNewRows) this.setRowsAfterScrolling(rows);
        this.nextPageOffset += Math.max(this.pageSize, page.length);
        this.serverIgnoresPageSize = page.length > this.pageSize && !hasNewRows;
        if (this.serverIgnoresPageSize) return this.nextPageStatus.set('none');
        // If other users have added or moved rows, the rows above this page are outdated.
        if (rows.length < before.length + page.length) this.refresh();
        // If the page contains only rows that are already in the list, the next page is loaded, too.
        if (!hasNewRows && this.nextPageOffset <= this.rows().length)
          queueMicrotask(() => this.loadNextPage());
      },
      error: () => this.nextPageStatus.set('failed'),
    });
  }

  /** Changes the displayed rows at once, such as after a like. */
  changeRows(update: (rows: readonly Row[]) => readonly Row[]): void {
    this.staleDataPeriodEnd = getEndOfStaleDataPeriod();
    this.setAndStoreRows(update);
  }

  /** Removes rows from the displayed list after the server has deleted them. */
  removeRows(isRemoved: (row: Row) => boolean): void {
    const rows = this.rows().filter((row) => !isRemoved(row));
    this.nextPageOffset = Math.max(0, this.nextPageOffset - (this.rows().length - rows.length));
    this.changeRows(() => rows);
  }

  /** Rows without an `id` are identified by their content. */
  key(row: Row): unknown {
    return this.options.key ? this.options.key(row) : ((row as { id?: unknown }).id ?? toComparableText(row));
  }

  private refreshDisplayedRows(delay = 0): void {
    const before = this.rows();
    const { from, count } = this.findPagesToRefresh();
    const pages: Row[][] = [];
    this.refreshRequest.unsubscribe();
    // If several events request a refresh at the same time, the list is refreshed only once.
    this.refreshRequest = timer(Math.max(delay, this.staleDataPeriodEnd - performance.now()))
      .pipe(
        switchMap(() => range(0, count)),
        mergeMap(
          (i) =>
            (this.requestPage(from + (i && i * this.pageSize)) ?? of([])).pipe(
              map((page) => (pages[i] = page)),
            ),
          MAX_PARALLEL_REFRESH_REQUESTS,
        ),
        last(),
        retryUntilServerIsReached(),
      )
      .subscribe({
        next: () => {
          // If the user has changed the list since the request, the server's response is outdated.
          if (this.rows() !== before) return this.refresh(1_000);
          this.state.set('loaded');
          this.replaceRowsWithRefreshedPages(from, pages);
        },
        error: (error) => {
          this.outdatedRowKeys.set(new Set());
          // The server no longer has this list. For example, the comments on a post are gone when the post is deleted.
          if (isNotFoundError(error)) this.showLoadError(error);
          else console.error(error);
        },
      });
  }

  /** Finds the pages to request for the visible rows. `from` is the offset of the first page. */
  private findPagesToRefresh(): { from: number; count: number } {
    const length = Math.max(this.nextPageOffset, this.rows().length);
    if (this.hasSinglePage || this.serverIgnoresPageSize) return { from: 0, count: 1 };
    return this.partialRefresh.findPagesToRefresh(this.displayedRowRange() ?? { start: 0, end: length });
  }

  /** Replaces the rows from the offset `firstOffset` with the refreshed pages. All other rows stay. */
  private replaceRowsWithRefreshedPages(firstOffset: number, pages: readonly Row[][]): void {
    const before = this.rows();
    const merged = this.partialRefresh.mergeRefreshedPages({
      before,
      firstOffset,
      pages,
      nextPageOffset: this.nextPageOffset,
      displayedRowRange: this.displayedRowRange(),
      isWholeList: this.serverIgnoresPageSize,
    });
    if (!merged) return this.reload();
    const { rows, isContinued, currentKeys, nextPageOffset } = merged;
    this.outdatedRowKeys.update((keys) => new Set([...keys].filter((key) => !currentKeys.has(key))));
    if (JSON.stringify(rows) === JSON.stringify(before)) return;
    this.setAndStoreRows(() => rows);
    this.nextPageOffset = nextPageOffset;
    if (isContinued) this.nextPageStatus.set('available');
  }

  /** Displays the rows after another page was loaded. */
  private setRowsAfterScrolling(rows: readonly Row[]): void {
    const areAllStored = this.rows().length >= MAX_PAGES_STORED_ON_DEVICE * this.pageSize;
    this.rows.set(rows);
    if (!areAllStored) this.storedRows.storeRowsOnDeviceLater(rows);
  }

  private setAndStoreRows(update: (rows: readonly Row[]) => readonly Row[]): void {
    this.rows.update(update);
    this.storedRows.storeRowsOnDevice(untracked(this.rows));
  }

  private requestPage(offset: number): Observable<Row[]> | undefined {
    return untracked(() => this.requestRows(offset, this.pageSize));
  }

  /** Loads the list for the first time, or after the user has changed the filter. */
  private loadRowsForNewFilter(request: Observable<Row[]> | undefined): void {
    this.nextPageOffset = 0;
    this.storedRows.pauseStoringRows();
    // Hides the rows of the previous filter: at once if the page has set `hidesPreviousRows`, otherwise after a short
    // time, so that the list is not empty while the new rows load.
    if (this.options.hidesPreviousRows) this.rows.set([]);
    else if (this.rows().length)
      this.previousRowsTimer ??= setTimeout(
        () => this.hideRowsOfPreviousFilter(),
        DELAY_BEFORE_HIDING_OLD_ROWS_MS,
      );
    if (!request) this.hideRowsOfPreviousFilter();
    else
      this.storedRows.restoreRows((rows) => {
        this.keepRowsOfPreviousFilter();
        this.rows.set(rows);
      });
    this.loadFirstPage(request);
  }

  private loadFirstPage(request: Observable<Row[]> | undefined, refresher?: LoadingIndicator | null): void {
    this.cancelLoadAndRefreshRequests();
    this.allowRetryOfNextPage();
    this.state.set(request ? 'loading' : 'idle');
    this.loadingRequest = (request ?? EMPTY)
      .pipe(finalize(() => this.completeLoadingIndicator(refresher)))
      .subscribe({
        next: (page) => {
          this.keepRowsOfPreviousFilter();
          this.outdatedRowKeys.set(new Set());
          this.storedRows.updateStorageKey();
          if (JSON.stringify(page) !== JSON.stringify(this.rows())) this.setAndStoreRows(() => page);
          this.nextPageOffset = Math.max(this.pageSize, page.length);
          this.serverIgnoresPageSize = page.length > this.pageSize;
          this.nextPageStatus.set(page.length ? 'available' : 'none');
          this.state.set('loaded');
        },
        error: (error) => {
          this.hideRowsOfPreviousFilter();
          this.showLoadError(error);
        },
      });
  }

  private allowRetryOfNextPage(): void {
    if (this.hasNextPageFailed()) this.nextPageStatus.set('available');
  }

  private showLoadError(error: unknown): void {
    this.error.set(error);
    this.state.set('failed');
  }

  private completeLoadingIndicator(indicator?: LoadingIndicator | null): void {
    if (!indicator) return;
    if (this.destroyRef.destroyed) return void indicator.complete();
    // Waits until the new rows are drawn. Otherwise, Ionic's infinite scroll would load another page at once.
    afterNextRender({ read: () => void indicator.complete() }, { injector: this.injector });
  }

  private cancelLoadAndRefreshRequests(): void {
    this.loadingRequest.unsubscribe();
    this.refreshRequest.unsubscribe();
  }

  private keepRowsOfPreviousFilter(): void {
    clearTimeout(this.previousRowsTimer);
    this.previousRowsTimer = undefined;
  }

  /** Removes the rows of the previous filter if they are still displayed. */
  private hideRowsOfPreviousFilter(): void {
    if (this.previousRowsTimer === undefined) return;
    this.keepRowsOfPreviousFilter();
    this.rows.set([]);
  }
}
