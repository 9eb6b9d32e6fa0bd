import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  afterRenderEffect,
  ApplicationRef,
  Component,
  computed,
  DestroyRef,
  Directive,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  type Signal,
  signal,
  TemplateRef,
  untracked,
  ViewContainerRef,
  type WritableSignal,
} from '@angular/core';

interface RowTemplateContext<R> {
  $implicit: R;
  index: number;
}

/** The parts of a `PagedList` that are used here. Other lists may have only some of them. */
interface RowList<R> {
  rows(): readonly R[];
  key?(row: R): unknown;
  readonly displayed?: WritableSignal<{ start: number; end: number } | undefined>;
  readonly scrollToTopRequests?: Signal<number>;
}

/** A `PagedList`, a `SearchList`, or rows that a page has put together. */
type RowSource<R> = RowList<R> | readonly R[];

/**
 * Draws a list of any length, with rows of any height. Only rows near the viewport are in the DOM:
 *
 *     <ion-list class="card">
 *       <app-colleague-row *row="let user of users" [user]="user" />
 *     </ion-list>
 *
 * If a page puts the rows together itself, each needs a unique `id`, also those that are still being sent.
 */
@Directive({ selector: '[row][rowOf]' })
export class Row<R = unknown> {
  readonly rowOf = input.required<RowSource<R>>();
  /** The estimated height of a row in pixels. It decides how many rows are drawn first. */
  readonly rowHeight = input(100);
  /**
   * For lists with the newest row at the end, such as conversations. The list opens at its end and stays there until
   * the user scrolls up. The function is called when the user comes near the start, and must put older rows before the
   * others.
   */
  readonly rowFromEnd = input<() => void>();

  readonly template = inject<TemplateRef<RowTemplateContext<R>>>(TemplateRef);
  readonly rows = computed(() => {
    const list = this.rowOf();
    return 'rows' in list ? list.rows() : list;
  });
  /** A unique key for each row, even if the server returns a row twice. */
  readonly keys = computed(() => {
    const list = this.rowOf();
    const known = new Set<unknown>();
    return this.rows().map((row) => {
      const key = ('key' in list && list.key?.(row)) || (row as { id?: unknown }).id;
      const uniqueKey = key === undefined || known.has(key) ? row : key;
      known.add(uniqueKey);
      return uniqueKey;
    });
  });
  private readonly virtualRows = signal<VirtualRows | undefined>(undefined);
  /** The user has scrolled to the last row. */
  readonly isScrolledToEnd = computed(() => this.virtualRows()?.isScrolledToEnd() ?? true);
  /** Scrolls to the last row and stays there when rows are added. */
  readonly scrollToEnd = () => this.virtualRows()?.scrollToEnd();
  /** Scrolls to a row, even if it is not drawn yet. The promise resolves when the row has reached its place. */
  readonly scrollToRow = (index: number) => this.virtualRows()?.scrollToRow(index);

  constructor() {
    const container = inject(ViewContainerRef);
    const injector = inject(Injector);
    const hasRows = computed(() => this.rows().length > 0);
    // Without rows the surrounding `ion-list` must be empty: it is then hidden, also from screen readers.
    effect(() => {
      const isShown = hasRows();
      untracked(() => {
        container.clear();
        this.virtualRows.set(
          isShown ? container.createComponent(VirtualRows, { injector }).instance : undefined,
        );
      });
    });
  }

  static ngTemplateContextGuard<R>(_row: Row<R>, _context: unknown): _context is RowTemplateContext<R> {
    return true;
  }
}

/** `show` follows a row for at most this many frames while the rows above it change their heights. */
const MAX_SCROLL_CORRECTIONS = 20;

/** Rows are drawn up to this distance above and below the viewport. */
const DRAWN_MARGIN_PX = 1_000;
/** Up to this distance from its end, the list counts as scrolled to the end. */
const END_TOLERANCE_PX = 40;

/** The part of the list in the viewport, in pixels. */
interface ListSection {
  top: number;
  height: number;
}

/** The indexes of rows, without `end` itself. */
interface RowRange {
  start: number;
  end: number;
}

/**
 * Finds the first row that begins below `height`. Runs for each scroll event, so it uses no callbacks, which would have
 * to be garbage-collected.
 */
function findFirstRowBelow(tops: Float64Array, height: number): number {
  let low = 0;
  let high = tops.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (tops[middle] > height) high = middle;
    else low = middle + 1;
  }
  return low;
}

const isSameRange = (a: RowRange, b: RowRange) => a.start === b.start && a.end === b.end;

/**
 * Draws the rows of `*row` that are near the viewport, between two empty elements as high as the rows that are not
 * drawn.
 *
 * - `rowHeights` has the height of each row that was drawn. For all other rows `estimatedRowHeight` counts, the average of the
 *   first rows.
 * - `seen` is the part of the list in the viewport and follows each scroll event. `view` is the part that rows are
 *   drawn for. It changes only if other rows must be drawn.
 * - `goal` is a scroll position that waits until the rows are drawn and the page is visible: Ionic hides covered pages,
 *   and hidden elements can't scroll.
 * - `isAtEnd` matters for lists with `rowFromEnd`. While it is true, the list stays scrolled to its last row. Only the
 *   user ends that, by scrolling up.
 *
 * Always true: when rows above the viewport are added, removed or resized, the first visible row keeps its place on the
 * screen. The exception is a list scrolled to its top, which displays new rows at once.
 */
@Component({
  selector: 'app-virtual-rows',
  imports: [NgTemplateOutlet],
  template: `
    <div [style.height.px]="rowTops()[drawnRange().start]"></div>
    @for (row of drawnRows(); track row.key) {
      <div class="row" [attr.data-index]="drawnRange().start + $index">
        <ng-container
          [ngTemplateOutlet]="rowDirective.template"
          [ngTemplateOutletContext]="{ $implicit: row.of, index: drawnRange().start + $index }"
        />
      </div>
    }
    <div [style.height.px]="rowTops()[keys().length] - rowTops()[drawnRange().end]"></div>
  `,
  styles: `
    :host {
      display: block;
    }
    .row {
      display: flow-root;
    }
  `,
})
export class VirtualRows {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  private readonly app = inject(ApplicationRef);
  private scrollElement?: HTMLElement;

  protected readonly rowDirective = inject<Row>(Row);
  protected readonly keys = this.rowDirective.keys;

  /** The heights of all rows that were drawn, by row key. */
  private readonly rowHeights = new Map<unknown, number>();
  /**
   * The estimated height of rows that were not drawn yet. It never changes, since that would move the rows below them.
   */
  private estimatedRowHeight?: number;
  /** Increases when `rowHeights` has changed. */
  private readonly heightChanges = signal(0);
  /** The top of each row, followed by the height of the whole list. */
  protected readonly rowTops = computed(() => {
    this.heightChanges();
    return this.computeRowTops(this.keys());
  });

  /** The part of the list in the viewport. */
  private visibleSection: ListSection = { top: 0, height: innerHeight };
  /** The part of the list that rows are drawn for. */
  private readonly drawnSection = signal(this.visibleSection);
  protected readonly drawnRange = computed(() => this.findRowsIn(this.drawnSection()), {
    equal: isSameRange,
  });
  protected readonly drawnRows = computed(() => {
    const { start, end } = this.drawnRange();
    const keys = this.keys();
    return this.rowDirective
      .rows()
      .slice(start, end)
      .map((row, i) => ({ of: row, key: keys[start + i] }));
  });

  private previousRowKeys: readonly unknown[] = [];
  /** The index of the row that `show` was last called for. */
  private targetRowIndex?: number;
  /** Explained at the class. */
  private pendingScrollTop?: number;
  /** The user has scrolled to the last row. */
  readonly isScrolledToEnd = signal(true);
  /** The scroll position at the last scroll event. */
  private lastScrollTop = 0;
  /** The height of the whole scrolled content, and the rows that it was measured with. */
  private measuredContent: { height: number; keys?: readonly unknown[] } = { height: 0 };
  /** The rows for which older ones have already been requested. */
  private keysAtLastRequest?: readonly unknown[];

  constructor() {
    effect(() => {
      const keys = this.keys();
      untracked(() => this.keepScrollPosition(keys));
    });
    effect(() => {
      const list = this.rowDirective.rowOf();
      if (!('rows' in list && list.scrollToTopRequests?.()) || !this.scrollElement) return;
      this.pendingScrollTop = 0;
      this.visibleSection = { ...this.visibleSection, top: 0 };
      this.applyPendingScroll();
    });
    effect(() => {
      const list = this.rowDirective.rowOf();
      if ('rows' in list) list.displayed?.set(this.drawnRange());
    });
    const drawn = new WeakMap<Element, unknown>();
    const observer = new ResizeObserver((entries) => this.measureRows(entries, drawn, observer));
    this.destroyRef.onDestroy(() => observer.disconnect());
    afterRenderEffect(() => {
      this.drawnRows().forEach(({ key }, i) => {
        const row = this.host.children[i + 1];
        if (drawn.has(row)) return;
        drawn.set(row, key);
        observer.observe(row);
      });
      this.applyPendingScroll();
    });
    afterNextRender(() => void this.watchScrolling());
  }

  scrollToEnd(): void {
    this.isScrolledToEnd.set(true);
    // Scroll events from before this call must not count as scrolling up.
    this.lastScrollTop = 0;
    // Rows get their final heights when they are drawn on the way. The observer `sizeObserver` then scrolls to the new end.
    this.scrollElement?.scrollTo({ top: this.scrollElement.scrollHeight, behavior: 'smooth' });
  }

  async scrollToRow(index: number): Promise<void> {
    this.targetRowIndex = index;
    let before = NaN;
    // New rows are still growing and move the rows below them.
    for (let tries = 0; tries < MAX_SCROLL_CORRECTIONS && this.targetRowIndex === index; tries++) {
      const row = this.host.querySelector(`:scope > [data-index="${index}"]`);
      if (row) row.scrollIntoView({ block: 'nearest' });
      else this.drawAndScrollTo(this.rowTops()[index]);
      const top = row?.getBoundingClientRect().top ?? NaN;
      if (top === before) return;
      before = top;
      await new Promise<void>((resolve) => this.runBetweenFrames(resolve));
    }
  }

  private get mustStayAtEnd(): boolean {
    return !!this.rowDirective.rowFromEnd() && this.isScrolledToEnd();
  }

  private computeRowTops(keys: readonly unknown[]): Float64Array {
    const estimatedHeight = this.estimatedRowHeight ?? this.rowDirective.rowHeight();
    const tops = new Float64Array(keys.length + 1);
    keys.forEach((key, i) => (tops[i + 1] = tops[i] + (this.rowHeights.get(key) ?? estimatedHeight)));
    return tops;
  }

  /** Keeps the first visible row in place after the rows have changed, or stays at the end of the list. */
  private keepScrollPosition(keys: readonly unknown[]): void {
    const { top, height } = this.visibleSection;
    const { previousRowKeys } = this;
    this.previousRowKeys = keys;
    if (this.mustStayAtEnd) {
      this.drawnSection.set({ top: this.rowTops()[keys.length] - height, height });
      return;
    }
    // At the top of the list, the user wants to see new rows.
    if (top <= 0 && !this.rowDirective.rowFromEnd()) return;
    const before = this.computeRowTops(previousRowKeys);
    const first = Math.max(0, findFirstRowBelow(before, top) - 1);
    const indexes = new Map(keys.map((key, index) => [key, index]));
    const kept = previousRowKeys.findIndex((key, index) => index >= first && indexes.has(key));
    // None of the rows from the viewport on are left. If there are still some above it, the scroll position stays.
    // Otherwise the list scrolls to its top.
    if (kept < 0 && previousRowKeys.some((key) => indexes.has(key))) return;
    const shift = kept < 0 ? -top : this.rowTops()[indexes.get(previousRowKeys[kept])!] - before[kept];
    if (!shift) return;
    // A covered page has no scroll position, so the last known one counts. For a visible page the current one counts,
    // since the browser may have moved a list that has become shorter.
    this.pendingScrollTop ??= this.scrollElement?.clientHeight
      ? this.scrollElement.scrollTop
      : this.lastScrollTop;
    this.pendingScrollTop += shift;
    this.visibleSection = { top: top + shift, height };
    this.drawnSection.set(this.visibleSection);
  }

  /** Draws the rows at this distance from the top of the list, and then scrolls there. */
  private drawAndScrollTo(top: number): void {
    if (!this.scrollElement) return;
    const above = this.host.getBoundingClientRect().top - this.scrollElement.getBoundingClientRect().top;
    this.pendingScrollTop = this.scrollElement.scrollTop + above + top;
    this.visibleSection = { ...this.visibleSection, top };
    this.drawnSection.set(this.visibleSection);
  }

  /** Covered pages can't scroll. For those, `goal` is kept until they are visible. */
  private applyPendingScroll(): void {
    if (this.pendingScrollTop === undefined || !this.scrollElement?.clientHeight) return;
    this.scrollElement.scrollTo({ top: this.pendingScrollTop, behavior: 'instant' });
    this.pendingScrollTop = undefined;
  }

  private jumpToEnd(): void {
    if (this.scrollElement?.clientHeight) this.scrollElement.scrollTop = this.scrollElement.scrollHeight;
  }

  private findRowsIn({ top, height }: ListSection): RowRange {
    const tops = this.rowTops();
    const last = this.keys().length;
    // At first only visible rows are drawn, so that they appear sooner.
    const margin = this.estimatedRowHeight ? DRAWN_MARGIN_PX : 0;
    const rowAt = (height: number) => {
      const next = findFirstRowBelow(tops, height);
      return next > last ? last : Math.max(0, next - 1);
    };
    return { start: rowAt(top - margin), end: Math.min(last, rowAt(top + height + margin) + 1) };
  }

  /** Runs after the layout and before rows are painted, so that the user doesn't see them move. */
  private measureRows(
    entries: ResizeObserverEntry[],
    drawn: WeakMap<Element, unknown>,
    observer: ResizeObserver,
  ): void {
    // `growth` below is relative to the position that `goal` stands for.
    this.applyPendingScroll();
    const tops = this.rowTops();
    const estimatedHeight = this.estimatedRowHeight ?? this.rowDirective.rowHeight();
    let isChanged = false;
    let isNew = false;
    let growth = 0;
    for (const { target, borderBoxSize } of entries) {
      const key = drawn.get(target);
      const height = borderBoxSize[0].blockSize;
      if (!target.isConnected) observer.unobserve(target);
      // Rows of a covered page have no height.
      if (!target.isConnected || !drawn.has(target) || !height || height === this.rowHeights.get(key))
        continue;
      const index = Number((target as HTMLElement).dataset.index);
      if (tops[index + 1] <= this.visibleSection.top)
        growth += height - (this.rowHeights.get(key) ?? estimatedHeight);
      isNew ||= !this.rowHeights.has(key);
      this.rowHeights.set(key, height);
      isChanged = true;
    }
    if (!isChanged) return;
    // If one row grows while another one shrinks, the height of the list stays the same, and no observer scrolls to its
    // end. A user who jumps to the end also wants to stay there while its rows get their final heights.
    if (this.mustStayAtEnd || (isNew && this.wasScrolledToEnd())) this.jumpToEnd();
    else if (growth) {
      this.scrollElement?.scrollBy({ top: growth, behavior: 'instant' });
      this.visibleSection = { ...this.visibleSection, top: this.visibleSection.top + growth };
    }
    this.runBetweenFrames(() => {
      this.estimatedRowHeight ??=
        [...this.rowHeights.values()].reduce((sum, h) => sum + h, 0) / this.rowHeights.size;
      this.heightChanges.update((count) => count + 1);
      this.requestOlderRows();
    });
  }

  /** True if the list was scrolled to its last row before the rows drawn there have changed its height. */
  private wasScrolledToEnd(): boolean {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = this.scrollElement ?? {};
    const end = Math.min(this.measuredContent.height, scrollHeight);
    return scrollTop > 0 && this.measuredContent.keys === this.keys() && scrollTop + clientHeight >= end - 1;
  }

  /** Drawing a row and painting it each take most of a frame, so they are done in separate frames. */
  private runBetweenFrames(change: () => void): void {
    requestAnimationFrame(() =>
      setTimeout(() => {
        if (this.destroyRef.destroyed) return;
        change();
        this.app.tick();
      }),
    );
  }

  private async watchScrolling(): Promise<void> {
    const scroller = await this.host.closest('ion-content')?.getScrollElement();
    if (!scroller || this.destroyRef.destroyed) return;
    this.scrollElement = scroller;
    // The browser's scroll anchoring doesn't know the rows that are not drawn.
    scroller.style.overflowAnchor = 'none';
    // Reading the scroll position forces a layout, so this is done only where it is needed.
    if (this.rowDirective.rowFromEnd()) this.lastScrollTop = scroller.scrollTop;
    const updateSeen = () => {
      const top = scroller.getBoundingClientRect().top - this.host.getBoundingClientRect().top;
      this.visibleSection = { top, height: scroller.clientHeight };
      if (!isSameRange(this.findRowsIn(this.visibleSection), this.drawnRange()))
        this.runBetweenFrames(() => this.drawnSection.set(this.visibleSection));
    };
    const onScroll = () => {
      updateSeen();
      // New rows also increase the distance to the end. Only scrolling up means that the user has left it.
      if (scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight < END_TOLERANCE_PX)
        this.isScrolledToEnd.set(true);
      else if (scroller.scrollTop < this.lastScrollTop) this.isScrolledToEnd.set(false);
      this.lastScrollTop = scroller.scrollTop;
      this.requestOlderRows();
    };
    scroller.addEventListener('scroll', onScroll, { passive: true });
    // The last row must stay visible when the keyboard opens or a picture has loaded.
    const sizeObserver = new ResizeObserver(() => {
      // A covered page has no height.
      if (!scroller.clientHeight) return;
      this.measuredContent = { height: scroller.scrollHeight, keys: this.keys() };
      if (this.mustStayAtEnd) this.jumpToEnd();
      this.applyPendingScroll();
      // A list that has become shorter may now end above the viewport, without a scroll event.
      if (this.visibleSection.top > this.rowTops()[this.keys().length]) updateSeen();
    });
    sizeObserver.observe(scroller);
    sizeObserver.observe(this.host);
    this.destroyRef.onDestroy(() => {
      scroller.removeEventListener('scroll', onScroll);
      sizeObserver.disconnect();
    });
  }

  private requestOlderRows(): void {
    const rows = this.keys();
    const loadOlder = this.rowDirective.rowFromEnd();
    if (
      !loadOlder ||
      !this.estimatedRowHeight ||
      this.visibleSection.top > DRAWN_MARGIN_PX ||
      rows === this.keysAtLastRequest
    )
      return;
    this.keysAtLastRequest = rows;
    loadOlder();
  }
}
