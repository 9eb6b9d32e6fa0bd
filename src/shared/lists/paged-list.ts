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
import { GeneralStore } from '../../platform/store';
import { toComparableText } from '../../records/file-address';
import { toRows } from '../../services/api';
import { getStaleReadsEnd } from '../../services/app-events';
import { isNotFound } from '../../services/busy';
import { retryUntilReached } from '../../services/until-reached';
import { onRefresh } from '../refresh-triggers';

/** A pull-to-refresh or endless-scroll element that spins until told. */
interface Completable {
  complete(): unknown;
}

interface PagedListOptions<Row> {
  /** Where the device keeps the rows, if it does, so that they show before the server has answered. */
  storedAs?: string | (() => string | undefined);
  /** Tells rows apart where the `id` does not, such as in a list of several kinds of content. */
  key?(row: Row): unknown;
  /** What is done to a row depends on what was asked for: rows of another choice never stand in for those to come. */
  strict?: boolean;
}

/** The page size of a list that the server hands out whole. */
export const ALL_ROWS = Infinity;

/** How many pages are refreshed at most, and stored on the device. */
const RECENT = 5;

/** Browsers open six connections to a server: what the user does next must not wait for a slow one. */
const AT_ONCE = 3;

/** How long the rows of another filter or search text may stand in for those that are on their way. */
const PATIENCE = 500;

/** Writing a long list takes time: changes that follow each other closely are written together. */
const STORE_PAUSE = 1_000;

/**
 * The rows of a list that the server hands out page by page.
 *
 * `load` asks for a page. The list loads by itself, and anew whenever a signal changes that `load` reads:
 * a filter or a search text needs nothing but its signal. While it returns nothing, the list stays empty.
 *
 * After each change that the user makes in the app, and when they return to it, the list refreshes the pages near the
 * viewport. The other rows are refreshed when the user scrolls to them.
 *
 * One request runs at a time, and a reload ends a running one, so rows never double or mix.
 * After a failure the rows stay; `app-list-status` and `app-infinite-scroll-loader` say so and offer another try.
 */
export class PagedList<Row> {
  readonly rows = signal<readonly Row[]>([]);
  /** "loaded" only after a good answer: an empty list may then say that there is nothing. */
  readonly state = signal<'idle' | 'loading' | 'loaded' | 'failed'>('idle');
  /** The rows once they are the server's; nothing until then. */
  readonly loadedRows = computed(() => (this.state() === 'loaded' ? this.rows() : undefined));
  /** Why it is "failed". */
  readonly error = signal<unknown>(undefined);
  /** The page after the rows on show could not be loaded. */
  readonly nextFailed = signal(false);
  /** Until the server has answered with an empty page. */
  readonly hasMore = signal(true);
  /** Rises when something new stands first: whoever shows the rows goes there. */
  readonly scrollToTopRequests = signal(0);
  /** There are no further pages. */
  readonly hasAllRows: boolean;
  /** The indexes of the rows near the viewport. `*row` sets them, so a list that is drawn in another way has none. */
  readonly displayed = signal<{ start: number; end: number } | undefined>(undefined);

  private readonly load: (offset: number, pageSize: number) => Observable<Row[]> | undefined;
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly store = inject(GeneralStore);
  /** Where the next page begins; 0 until the server has answered. */
  private offset = 0;
  private running = Subscription.EMPTY;
  private renewing = Subscription.EMPTY;
  /** Runs while rows of another filter or search text are on show. */
  private patience?: ReturnType<typeof setTimeout>;
  /** Where the rows on show are kept. */
  private storeKey?: string;
  /** Runs until they may be written again. */
  private storing?: ReturnType<typeof setTimeout>;
  private isStored = true;
  /** Until then the server may not know what the user has done to the rows. */
  private settledAt = 0;
  /** The keys of rows that were loaded before the last change. */
  private readonly outdated = signal<ReadonlySet<unknown>>(new Set());

  constructor(
    private readonly pageSize: number,
    load: (offset: number, pageSize: number) => Observable<Row[] | null> | undefined,
    private readonly options: PagedListOptions<Row> = {},
  ) {
    this.hasAllRows = pageSize === ALL_ROWS;
    this.load = (...part) => load(...part)?.pipe(map(toRows));
    effect(() => {
      const answer = this.load(0, this.pageSize);
      untracked(() => this.begin(answer));
    });
    onRefresh(() => this.refresh());
    effect(() => {
      const { start, end } = this.displayed() ?? { start: 0, end: 0 };
      const outdated = this.outdated();
      if (
        outdated.size &&
        this.rows()
          .slice(start, end)
          .some((row) => outdated.has(this.key(row)))
      )
        untracked(() => this.renewing.closed && this.renewDisplayed());
    });
    this.destroyRef.onDestroy(() => {
      this.stop();
      this.endPatience();
    });
  }

  /** Asks for the first page again; the rows on show stay until it has come. */
  reload(refresher?: Completable | null): void {
    this.loadFirst(this.ask(0), refresher);
  }

  /** After something new has come from here, which stands first. */
  showNewest(refresher?: Completable): void {
    this.reload(refresher);
    this.scrollToTopRequests.update((count) => count + 1);
  }

  /** Refreshes the list without a loading indicator. */
  refresh(pause = 0): void {
    if (!this.running.closed) return this.running.add(() => this.refresh());
    if (this.state() === 'idle') return;
    if (!this.offset) return this.reload();
    this.outdated.set(this.keysOf(this.rows()));
    this.renewDisplayed(pause);
  }

  private renewDisplayed(pause = 0): void {
    const before = this.rows();
    const length = Math.max(this.offset, before.length);
    const { start, end } = this.displayed() ?? { start: 0, end: length };
    const first = Math.floor(start / this.pageSize);
    const count = this.hasAllRows ? 1 : Math.min(Math.max(1, Math.ceil(end / this.pageSize) - first), RECENT);
    const pages: Row[][] = [];
    this.renewing.unsubscribe();
    // Several things may say at once that something has changed.
    this.renewing = timer(Math.max(pause, this.settledAt - performance.now()))
      .pipe(
        switchMap(() => range(0, count)),
        mergeMap(
          (i) =>
            (this.ask(first + i && (first + i) * this.pageSize) ?? of([])).pipe(
              map((page) => (pages[i] = page)),
            ),
          AT_ONCE,
        ),
        last(),
        retryUntilReached(),
      )
      .subscribe({
        next: () => {
          // What the user has done to the rows meanwhile may be missing in the answer.
          if (this.rows() !== before) return this.refresh(1_000);
          this.state.set('loaded');
          const recent = pages.reduce<readonly Row[]>(
            (rows, page) => [...rows, ...this.after(rows, page)],
            [],
          );
          const nextOffset = (first + count) * this.pageSize;
          const isFull = pages[count - 1].length === this.pageSize || length > nextOffset;
          const known = this.keysOf(before);
          // All displayed rows have been pushed to later pages: the list begins again with the newest ones.
          if (first && !recent.some((row) => known.has(this.key(row)))) return this.reload();
          const requested = before.slice(first * this.pageSize, Math.max(nextOffset, end));
          const refreshed = this.keysOf([...recent, ...requested]);
          this.outdated.update((keys) => new Set([...keys].filter((key) => !refreshed.has(key))));
          const rows = first || isFull ? this.merge(before, recent, { first, isFull }) : recent;
          if (JSON.stringify(rows) === JSON.stringify(before)) return;
          this.set(() => rows);
          // Where others have taken rows away, the next page begins earlier.
          this.offset =
            rows === recent ? nextOffset : Math.min(this.offset, this.offset + rows.length - before.length);
          if (isFull) this.hasMore.set(true);
        },
        error: (error) => {
          this.outdated.set(new Set());
          // What the list belongs to may have been deleted.
          if (isNotFound(error)) this.fail(error);
          else console.error(error);
        },
      });
  }

  /** Brings the page after the rows on show. */
  next(scroll?: Completable | null): void {
    if (!this.running.closed) return this.running.add(() => this.complete(scroll));
    // The rows on show may be the device's copy.
    if (!this.offset) return this.reload(scroll);
    const answer = this.offset === ALL_ROWS ? undefined : this.ask(this.offset);
    if (!answer) {
      this.hasMore.set(false);
      return void scroll?.complete();
    }
    this.nextFailed.set(false);
    this.running = answer.pipe(finalize(() => this.complete(scroll))).subscribe({
      next: (page) => {
        if (!page.length) return this.hasMore.set(false);
        const added = this.after(this.rows(), page);
        this.append(added);
        this.offset += this.pageSize;
        // All of it was known, as others have added so much: what the reader waits for comes after it.
        if (!added.length && this.offset <= this.rows().length) queueMicrotask(() => this.next());
      },
      error: () => this.nextFailed.set(true),
    });
  }

  /** Changes rows in place, such as after a like. */
  change(update: (rows: readonly Row[]) => readonly Row[]): void {
    this.settledAt = getStaleReadsEnd();
    this.set(update);
  }

  /** Takes a row away that the server no longer has; its next page then begins one row earlier. */
  remove(isRemoved: (row: Row) => boolean): void {
    const rows = this.rows().filter((row) => !isRemoved(row));
    this.offset = Math.max(0, this.offset - (this.rows().length - rows.length));
    this.change(() => rows);
  }

  /** Tells the rows apart. */
  key(row: Row): unknown {
    return this.options.key ? this.options.key(row) : ((row as { id?: unknown }).id ?? toComparableText(row));
  }

  /** What is new in the page that follows the rows: a list that has grown meanwhile hands out some of them again. */
  private after(rows: readonly Row[], page: readonly Row[]): readonly Row[] {
    const known = new Set(rows.map((row) => this.key(row)));
    return page.slice(page.map((row) => known.has(this.key(row))).lastIndexOf(true) + 1);
  }

  private keysOf(rows: readonly Row[]): Set<unknown> {
    return new Set(rows.map((row) => this.key(row)));
  }

  /**
   * Replaces a part of the list with refreshed rows. The rows before that part stay unless it begins the list, and the rows
   * after it stay unless it ends the list.
   */
  private merge(
    before: readonly Row[],
    recent: readonly Row[],
    { first, isFull }: { first: number; isFull: boolean },
  ): readonly Row[] {
    const places = new Map(before.map((row, place) => [this.key(row), place]));
    const known = recent.map((row) => places.get(this.key(row))).filter((place) => place !== undefined);
    if (!known.length) return recent;
    const refreshed = this.keysOf(recent);
    const others = (start: number, end?: number) =>
      before.slice(start, end).filter((row) => !refreshed.has(this.key(row)));
    return [...(first ? others(0, known[0]) : []), ...recent, ...(isFull ? others(known.at(-1)! + 1) : [])];
  }

  /** The reader is scrolling: the device writes what it keeps of them later. */
  private append(added: readonly Row[]): void {
    if (!added.length) return;
    const isFull = this.rows().length >= RECENT * this.pageSize;
    this.rows.update((rows) => [...rows, ...added]);
    if (isFull) return;
    this.isStored = false;
    this.storing ??= setTimeout(() => this.write(), STORE_PAUSE);
  }

  private set(update: (rows: readonly Row[]) => readonly Row[]): void {
    this.rows.update(update);
    this.isStored = false;
    if (!this.storing) this.write();
  }

  private ask(offset: number): Observable<Row[]> | undefined {
    return untracked(() => this.load(offset, this.pageSize));
  }

  /** Loads for the first time, or for another filter, search text or parent. */
  private begin(answer: Observable<Row[]> | undefined): void {
    this.offset = 0;
    this.storeKey = undefined;
    // A quick answer takes the place of the former rows without an empty list between them.
    if (this.options.strict) this.rows.set([]);
    else if (this.rows().length) this.patience ??= setTimeout(() => this.dropFormer(), PATIENCE);
    if (!answer) this.dropFormer();
    else this.restore();
    this.loadFirst(answer);
  }

  private loadFirst(answer: Observable<Row[]> | undefined, refresher?: Completable | null): void {
    this.stop();
    this.nextFailed.set(false);
    this.state.set(answer ? 'loading' : 'idle');
    this.running = (answer ?? EMPTY).pipe(finalize(() => this.complete(refresher))).subscribe({
      next: (page) => {
        this.endPatience();
        this.outdated.set(new Set());
        this.storeKey = this.keyOfStore();
        if (JSON.stringify(page) !== JSON.stringify(this.rows())) this.set(() => page);
        this.offset = this.pageSize;
        this.hasMore.set(page.length > 0);
        this.state.set('loaded');
      },
      error: (error) => {
        this.dropFormer();
        this.fail(error);
      },
    });
  }

  private fail(error: unknown): void {
    this.error.set(error);
    this.state.set('failed');
  }

  private complete(indicator?: Completable | null): void {
    if (!indicator) return;
    if (this.destroyRef.destroyed) return void indicator.complete();
    // An endless scroll that is told before the new rows stand asks for another page at once.
    afterNextRender({ read: () => void indicator.complete() }, { injector: this.injector });
  }

  private stop(): void {
    this.running.unsubscribe();
    this.renewing.unsubscribe();
  }

  /** The rows on show are those that were asked for, and may stay. */
  private endPatience(): void {
    clearTimeout(this.patience);
    this.patience = undefined;
  }

  /** Takes the rows of another filter or search text off the screen, if they are still there. */
  private dropFormer(): void {
    if (this.patience === undefined) return;
    this.endPatience();
    this.rows.set([]);
  }

  private write(): void {
    this.storing = undefined;
    if (this.isStored || !this.storeKey) return;
    this.isStored = true;
    void this.store.set(this.storeKey, this.rows().slice(0, RECENT * this.pageSize)).catch(console.error);
    this.storing = setTimeout(() => this.write(), STORE_PAUSE);
  }

  private keyOfStore(): string | undefined {
    const { storedAs } = this.options;
    return typeof storedAs === 'function' ? untracked(storedAs) : storedAs;
  }

  private restore(): void {
    const key = this.keyOfStore();
    if (!key) return;
    const ahead = this.store.takeAhead<Row[]>(key);
    if (ahead) return this.showStored(key, ahead);
    this.store.get<Row[]>(key).then(
      (stored) => !this.offset && key === this.keyOfStore() && this.showStored(key, stored),
      () => undefined,
    );
  }

  private showStored(key: string, rows: readonly Row[]): void {
    this.endPatience();
    this.storeKey = key;
    this.rows.set(rows);
  }
}
