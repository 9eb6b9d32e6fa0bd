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
import { getFocusedElement } from '../../platform/keyboard';
import {
  findFirstRowBelow,
  isSameRowRange,
  type ListSection,
  RENDER_MARGIN_AROUND_VIEWPORT_PX,
  RowPositions,
} from './row-positions';

interface RowTemplateContext<R> {
  $implicit: R;
  index: number;
}

/** A list that `*row` can display, usually a `PagedList`. */
export interface RowList<R> {
  rows(): readonly R[];
  key?(row: R): unknown;
  readonly displayedRowRange?: WritableSignal<{ start: number; end: number } | undefined>;
  readonly scrollToTopRequestCount?: Signal<number>;
}

/** A list object such as `PagedList`, or a plain array of rows. */
type RowSource<R> = RowList<R> | readonly R[];

/**
 * Displays a list of any length, with rows of any height. Only rows near the viewport are in the DOM:
 *
 *     <ion-list class="card">
 *       <app-colleague-row *row="let user of users" [user]="user" />
 *     </ion-list>
 *
 * In a plain array, each row needs a unique `id`.
 */
@Directive({ selector: '[row][rowOf]' })
export class Row<R = unknown> {
  readonly rowOf = input.required<RowSource<R>>();
  /** The estimated height of a row in pixels. It determines how many rows are drawn at first. */
  readonly rowHeight = input(100);
  /**
   * For lists with the newest row at the end, such as a chat. The function must load older rows when the user scrolls
   * to the start of the list.
   */
  readonly rowFromEnd = input<() => void>();

  readonly template = inject<TemplateRef<RowTemplateContext<R>>>(TemplateRef);
  readonly rows = computed(() => {
    const list = this.rowOf();
    return 'rows' in list ? list.rows() : list;
  });
  /** A unique key for each row, even if the server returns the same row twice. */
  readonly rowKeys = computed(() => {
    const list = this.rowOf();
    const known = new Set<unknown>();
    return this.rows().map((row) => {
      const key = ('key' in list && list.key?.(row)) || (row as { id?: unknown }).id;
      const uniqueKey = key === undefined || known.has(key) ? row : key;
      known.add(uniqueKey);
      return uniqueKey;
    });
  });
  private readonly virtualRowsComponent = signal<VirtualRows | undefined>(undefined);
  readonly isScrolledToEnd = computed(() => this.virtualRowsComponent()?.isScrolledToEnd() ?? true);
  /** Scrolls to the last row and stays there when rows are added. */
  readonly scrollToEnd = () => this.virtualRowsComponent()?.scrollToEnd();
  /** Scrolls to a row. The promise resolves when the row is visible. */
  readonly scrollToRow = (index: number) => this.virtualRowsComponent()?.scrollToRow(index);

  constructor() {
    const container = inject(ViewContainerRef);
    const injector = inject(Injector);
    const hasRows = computed(() => this.rows().length > 0);
    // Creates `VirtualRows` only if there are rows. Otherwise, an empty card would be visible, because the styles hide
    // an `ion-list` only if it has no child elements.
    effect(() => {
      const isShown = hasRows();
      untracked(() => {
        container.clear();
        this.virtualRowsComponent.set(
          isShown ? container.createComponent(VirtualRows, { injector }).instance : undefined,
        );
      });
    });
  }

  static ngTemplateContextGuard<R>(_row: Row<R>, _context: unknown): _context is RowTemplateContext<R> {
    return true;
  }
}

/** `scrollToRow` corrects the scroll position at most this many times. */
const MAX_SCROLL_CORRECTIONS = 20;

/** The list counts as scrolled to the end if fewer than this many pixels remain below. */
const SCROLLED_TO_END_TOLERANCE_PX = 40;

/**
 * True on iPhones and iPads: only their browsers support this CSS property. While the user scrolls there, a new scroll
 * position makes the rows jump or stops their movement.
 */
const IS_SCROLL_POSITION_LOCKED_BY_USER = !!globalThis.CSS?.supports('-webkit-touch-callout', 'none');

/** Scrolling has ended if there was no touch and no scroll event for this time. Older iPhones have no `scrollend`. */
const SCROLL_END_DELAY_MS = 150;

/**
 * Displays the rows of `*row` that are near the viewport. Empty elements above and below take up the space of all other
 * rows.
 *
 * - `visibleSection` is the part of the list in the viewport. It changes with each scroll event.
 * - `drawnListSection` is the part of the list whose rows are in the DOM. It changes only when other rows must be
 *   drawn.
 * - `pendingScrollTop` is a scroll position that can't be set yet, because another page covers the list.
 * - `isScrolledToEnd` keeps a chat at its end when new messages arrive. It becomes false when the user scrolls up.
 *
 * When rows above the viewport are added, removed or resized, the visible rows stay where they are. Only a list that is
 * scrolled to its top moves, to show new rows. To keep the rows in place, this class corrects the scroll position. In a
 * chat on an iPhone, it must not do so while the user scrolls. Until scrolling ends, a margin above the list moves the
 * rows instead.
 */
@Component({
  selector: 'app-virtual-rows',
  imports: [NgTemplateOutlet],
  template: `
    <div [style.height.px]="rowTopPositions()[drawnRowRange().start]"></div>
    @for (row of drawnRows(); track row.key) {
      <div class="row" [attr.data-index]="drawnRowRange().start + $index">
        <ng-container
          [ngTemplateOutlet]="rowDirective.template"
          [ngTemplateOutletContext]="{ $implicit: row.of, index: drawnRowRange().start + $index }"
        />
      </div>
    }
    <div
      [style.height.px]="rowTopPositions()[rowKeys().length] - rowTopPositions()[drawnRowRange().end]"
    ></div>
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
  protected readonly rowKeys = this.rowDirective.rowKeys;

  private readonly rowPositions = new RowPositions(this.rowKeys, this.rowDirective.rowHeight);
  protected readonly rowTopPositions = this.rowPositions.rowTopPositions;

  /** The part of the list in the viewport. */
  private visibleSection: ListSection = { top: 0, height: innerHeight };
  /** The part of the list that rows are drawn for. */
  private readonly drawnListSection = signal(this.visibleSection);
  protected readonly drawnRowRange = computed(
    () => this.rowPositions.findRowsToDraw(this.drawnListSection()),
    { equal: isSameRowRange },
  );
  protected readonly drawnRows = computed(() => {
    const { start, end } = this.drawnRowRange();
    const keys = this.rowKeys();
    return this.rowDirective
      .rows()
      .slice(start, end)
      .map((row, i) => ({ of: row, key: keys[start + i] }));
  });

  private previousRowKeys: readonly unknown[] = [];
  /** True if rows have new heights that `rowTopPositions` doesn't include yet. */
  private hasNewRowHeights = false;
  /** The index of the row that `scrollToRow` scrolls to. */
  private targetRowIndex?: number;
  /** A scroll position that is set as soon as the page is visible. */
  private pendingScrollTop?: number;
  /** True while the user of an iPhone scrolls. */
  private isScrollPositionLocked = false;
  /** The correction of the scroll position that follows when scrolling ends. Until then, it is a negative margin. */
  private postponedCorrection = 0;
  readonly isScrolledToEnd = signal(true);
  /** The scroll position at the last scroll event, or after the last jump to the end. */
  private lastScrollTop = 0;
  /** The last measured heights of the page's content and of its visible part, and the row keys at that time. */
  private measuredContent: { height: number; visibleHeight?: number; keys?: readonly unknown[] } = {
    height: 0,
  };
  /** The row keys at the last request for older rows. Prevents the same request from being sent twice. */
  private keysAtLastRequest?: readonly unknown[];

  constructor() {
    effect(() => {
      const keys = this.rowKeys();
      untracked(() => this.keepVisibleRowsInPlace(keys));
    });
    effect(() => {
      const list = this.rowDirective.rowOf();
      if (!('rows' in list && list.scrollToTopRequestCount?.()) || !this.scrollElement) return;
      this.pendingScrollTop = 0;
      this.visibleSection = { ...this.visibleSection, top: 0 };
      this.applyPendingScroll();
    });
    effect(() => {
      const list = this.rowDirective.rowOf();
      if ('rows' in list) list.displayedRowRange?.set(this.drawnRowRange());
    });
    // Browsers remove the focus from an element that moves to another place in the page. So this class remembers the
    // focused element before Angular moves the rows, and focuses it again afterwards.
    let focusedElement: HTMLElement | null = null;
    effect(() => {
      this.drawnRows();
      focusedElement = this.host.contains(document.activeElement) ? getFocusedElement() : null;
      // Safari calculates the layout while a voice message is being drawn. The rows below it are still empty then.
      // Without this height, the list would be too short for the scroll position, and Safari would scroll up.
      this.host.style.minHeight = `${untracked(this.rowTopPositions)[untracked(this.rowKeys).length]}px`;
    });
    const drawn = new Map<Element, unknown>();
    const observer = new ResizeObserver((entries) => this.measureRows(entries, drawn));
    this.destroyRef.onDestroy(() => observer.disconnect());
    afterRenderEffect(() => {
      this.host.style.minHeight = '';
      this.drawnRows().forEach(({ key }, i) => {
        const row = this.host.children[i + 1];
        if (drawn.has(row)) return;
        drawn.set(row, key);
        observer.observe(row);
      });
      for (const row of drawn.keys()) {
        if (row.parentElement === this.host) continue;
        // Safari may crash if it frees the memory of a removed row while it still observes the row's size.
        observer.unobserve(row);
        drawn.delete(row);
      }
      this.applyPendingScroll();
      if (document.activeElement === document.body) focusedElement?.focus({ preventScroll: true });
      focusedElement = null;
    });
    afterNextRender(() => void this.watchScrolling());
  }

  scrollToEnd(): void {
    this.isScrolledToEnd.set(true);
    // Resets the last position, so that the next scroll event is not mistaken for the user scrolling up.
    this.lastScrollTop = 0;
    // If the list grows while it scrolls, `sizeObserver` scrolls on to the new end.
    this.scrollElement?.scrollTo({ top: this.scrollElement.scrollHeight, behavior: 'smooth' });
  }

  async scrollToRow(index: number): Promise<void> {
    this.targetRowIndex = index;
    let before = NaN;
    // Rows that were just drawn may still change their height, so the scroll position is corrected until the row stays
    // in place.
    for (let tries = 0; tries < MAX_SCROLL_CORRECTIONS && this.targetRowIndex === index; tries++) {
      const row = this.host.querySelector(`:scope > [data-index="${index}"]`);
      if (row) row.scrollIntoView({ block: 'nearest' });
      else this.drawRowsAndScrollTo(this.rowTopPositions()[index]);
      const top = row?.getBoundingClientRect().top ?? NaN;
      if (top === before) return;
      before = top;
      await new Promise<void>((resolve) => this.runAfterNextFrame(resolve));
    }
  }

  private get mustStayAtEnd(): boolean {
    return !!this.rowDirective.rowFromEnd() && this.isScrolledToEnd();
  }

  /**
   * Called when the rows have changed. If `mustStayAtEnd` is true, the end of the list stays visible. Otherwise, the
   * first visible row stays where it is.
   */
  private keepVisibleRowsInPlace(keys: readonly unknown[]): void {
    const { top, height } = this.visibleSection;
    const { previousRowKeys } = this;
    this.previousRowKeys = keys;
    if (this.mustStayAtEnd) {
      this.drawnListSection.set({ top: this.rowTopPositions()[keys.length] - height, height });
      return;
    }
    // If the list is scrolled to its top, new rows may push the visible rows down, so that the user sees the new rows.
    if (top <= 0 && !this.rowDirective.rowFromEnd()) return;
    const before = this.rowPositions.computeRowTopPositions(previousRowKeys);
    const first = Math.max(0, findFirstRowBelow(before, top) - 1);
    const indexes = new Map(keys.map((key, index) => [key, index]));
    const kept = previousRowKeys.findIndex((key, index) => index >= first && indexes.has(key));
    // If the visible rows were removed, the scroll position stays the same. If all rows were replaced, the list scrolls
    // to its top.
    if (kept < 0 && previousRowKeys.some((key) => indexes.has(key))) return;
    const shift =
      kept < 0 ? -top : this.rowTopPositions()[indexes.get(previousRowKeys[kept])!] - before[kept];
    if (!shift) return;
    this.correctScrollPosition(shift);
    this.visibleSection = { top: top + shift, height };
    this.drawnListSection.set(this.visibleSection);
  }

  /** Keeps the visible rows in place when the rows above them have become higher by `growth`. */
  private correctScrollPosition(growth: number): void {
    if (this.isScrollPositionLocked) {
      this.postponedCorrection += growth;
      this.host.style.marginTop = `${-this.postponedCorrection}px`;
      return;
    }
    // While another page covers the list, the browser reports no scroll position, so the last known position is used.
    this.pendingScrollTop ??= this.scrollElement?.clientHeight
      ? this.scrollElement.scrollTop
      : this.lastScrollTop;
    this.pendingScrollTop += growth;
  }

  private unlockScrollPosition(): void {
    this.isScrollPositionLocked = false;
    if (!this.postponedCorrection) return;
    this.correctScrollPosition(this.postponedCorrection);
    // Without the margin, the content is higher. `sizeObserver` doesn't notice this, because the list keeps its size.
    this.measuredContent.height += this.postponedCorrection;
    this.postponedCorrection = 0;
    this.host.style.marginTop = '';
    this.applyPendingScroll();
  }

  /** Draws the rows at this distance from the top of the list, and then scrolls there. */
  private drawRowsAndScrollTo(top: number): void {
    if (!this.scrollElement) return;
    const above = this.host.getBoundingClientRect().top - this.scrollElement.getBoundingClientRect().top;
    this.pendingScrollTop = this.scrollElement.scrollTop + above + top;
    this.visibleSection = { ...this.visibleSection, top };
    this.drawnListSection.set(this.visibleSection);
  }

  /** Sets the scroll position, unless another page covers the list: hidden elements can't scroll. */
  private applyPendingScroll(): void {
    if (this.pendingScrollTop === undefined || !this.scrollElement?.clientHeight) return;
    this.scrollElement.scrollTo({ top: this.pendingScrollTop, behavior: 'instant' });
    this.pendingScrollTop = undefined;
  }

  private jumpToEndOfList(): void {
    if (!this.scrollElement?.clientHeight) return;
    this.scrollElement.scrollTop = this.scrollElement.scrollHeight;
    // If the list has become shorter, the browser has scrolled it up. The next scroll event must not be mistaken for the
    // user scrolling up.
    this.lastScrollTop = this.scrollElement.scrollTop;
  }

  /**
   * Measures the drawn rows. Corrects the scroll position before the browser paints, so that rows don't seem to move.
   */
  private measureRows(entries: ResizeObserverEntry[], drawn: ReadonlyMap<Element, unknown>): void {
    // The correction below is relative to the current scroll position, so a pending scroll position must be set first.
    this.applyPendingScroll();
    const tops = this.rowTopPositions();
    const { rowHeights } = this.rowPositions;
    const estimatedHeight = this.rowPositions.estimatedRowHeight ?? this.rowDirective.rowHeight();
    // Rows that end above this position grow upwards, so that the rows below them don't move. In a chat, the user scrolls
    // up, so visible rows grow upwards, too. But at the very top, the first row stays visible.
    const { top, height: visibleHeight } = this.visibleSection;
    const fixedPosition = this.rowDirective.rowFromEnd() && top > 0 ? top + visibleHeight : top;
    let isChanged = false;
    let isNew = false;
    let growth = 0;
    for (const { target, borderBoxSize } of entries) {
      const key = drawn.get(target);
      const height = borderBoxSize[0].blockSize;
      // Rows have no height while another page covers them.
      if (!drawn.has(target) || !height || height === rowHeights.get(key)) continue;
      const index = Number((target as HTMLElement).dataset.index);
      if (tops[index + 1] <= fixedPosition) growth += height - (rowHeights.get(key) ?? estimatedHeight);
      isNew ||= !rowHeights.has(key);
      rowHeights.set(key, height);
      isChanged = true;
    }
    if (!isChanged) return;
    // A list that was scrolled to its end stays at its end when its rows change their heights.
    if (this.mustStayAtEnd || (isNew && this.wasScrolledToEnd())) this.jumpToEndOfList();
    else if (growth) {
      this.correctScrollPosition(growth);
      this.applyPendingScroll();
      this.visibleSection = { ...this.visibleSection, top: this.visibleSection.top + growth };
    }
    this.hasNewRowHeights = true;
    this.runAfterNextFrame(() => {
      this.updateRowPositions();
      this.requestOlderRows();
    });
  }

  private updateRowPositions(): void {
    if (!this.hasNewRowHeights) return;
    this.hasNewRowHeights = false;
    this.rowPositions.updatePositions();
  }

  /** True if the list was scrolled to its end before its height changed. */
  private wasScrolledToEnd(): boolean {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = this.scrollElement ?? {};
    const end = Math.min(this.measuredContent.height, scrollHeight);
    return (
      scrollTop > 0 && this.measuredContent.keys === this.rowKeys() && scrollTop + clientHeight >= end - 1
    );
  }

  /** Runs the change after the browser has painted the next frame, so that scrolling stays smooth. */
  private runAfterNextFrame(change: () => void): void {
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
    // Switches off the browser's own correction of the scroll position. It would conflict with the correction in this
    // class.
    scroller.style.overflowAnchor = 'none';
    // Reading the scroll position is slow, so it is read only for lists that need it.
    if (this.rowDirective.rowFromEnd()) this.lastScrollTop = scroller.scrollTop;
    const updateVisibleSection = () => {
      const top = scroller.getBoundingClientRect().top - this.host.getBoundingClientRect().top;
      this.visibleSection = { top, height: scroller.clientHeight };
      if (!isSameRowRange(this.rowPositions.findRowsToDraw(this.visibleSection), this.drawnRowRange()))
        this.runAfterNextFrame(() => {
          // The empty element above the drawn rows must be as high as the rows that it replaces.
          this.updateRowPositions();
          this.drawnListSection.set(this.visibleSection);
        });
    };
    const onScroll = () => {
      updateVisibleSection();
      // When the keyboard closes near the end of the list, the browser scrolls to the end. That doesn't count as
      // scrolling by the user.
      const isScrolledByUser = scroller.clientHeight === this.measuredContent.visibleHeight;
      const distanceToEnd = scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight;
      // New rows also increase the distance to the end. The user has left the end only if the list was scrolled up.
      if (isScrolledByUser && distanceToEnd < SCROLLED_TO_END_TOLERANCE_PX) this.isScrolledToEnd.set(true);
      else if (isScrolledByUser && scroller.scrollTop < this.lastScrollTop) this.isScrolledToEnd.set(false);
      this.lastScrollTop = scroller.scrollTop;
      this.requestOlderRows();
    };
    scroller.addEventListener('scroll', onScroll, { passive: true });
    if (IS_SCROLL_POSITION_LOCKED_BY_USER && this.rowDirective.rowFromEnd())
      this.lockScrollPositionWhileUserScrolls(scroller);
    // The last row must stay visible when the keyboard opens or a picture has loaded.
    const sizeObserver = new ResizeObserver(() => {
      // The list has no height while another page covers it.
      if (!scroller.clientHeight) return;
      this.measuredContent = {
        height: scroller.scrollHeight,
        visibleHeight: scroller.clientHeight,
        keys: this.rowKeys(),
      };
      if (this.mustStayAtEnd) this.jumpToEndOfList();
      this.applyPendingScroll();
      // If rows were removed, the list may now end above the viewport, although the user has not scrolled.
      if (this.visibleSection.top > this.rowTopPositions()[this.rowKeys().length]) updateVisibleSection();
    });
    sizeObserver.observe(scroller);
    sizeObserver.observe(this.host);
    this.destroyRef.onDestroy(() => {
      scroller.removeEventListener('scroll', onScroll);
      sizeObserver.disconnect();
    });
  }

  private lockScrollPositionWhileUserScrolls(scroller: HTMLElement): void {
    let isTouched = false;
    let unlockTimer: ReturnType<typeof setTimeout>;
    const lock = () => {
      // The margin hides the first rows. Without this correction, quick flicks one after the other would not reach them.
      if (!isTouched && this.postponedCorrection > 0 && scroller.scrollTop <= 0) this.unlockScrollPosition();
      this.isScrollPositionLocked = true;
      clearTimeout(unlockTimer);
      if (!isTouched) unlockTimer = setTimeout(() => this.unlockScrollPosition(), SCROLL_END_DELAY_MS);
      // If the rows were lower than estimated, there is empty space above the first row. It must not become visible.
      const { top } = this.visibleSection;
      if (top < 0 && this.postponedCorrection < 0) {
        this.correctScrollPosition(Math.min(-top, -this.postponedCorrection));
        this.visibleSection = { ...this.visibleSection, top: 0 };
      }
    };
    const onTouch = (event: Event) => {
      isTouched = (event as TouchEvent).targetTouches.length > 0;
      lock();
    };
    const onTouchStart = (event: Event) => {
      onTouch(event);
      // If the touched row is removed from the page meanwhile, only the row itself still receives these events.
      event.target?.addEventListener('touchend', onTouch, { passive: true });
      event.target?.addEventListener('touchcancel', onTouch, { passive: true });
    };
    scroller.addEventListener('touchstart', onTouchStart, { passive: true });
    scroller.addEventListener('scroll', lock, { passive: true });
    this.destroyRef.onDestroy(() => {
      clearTimeout(unlockTimer);
      scroller.removeEventListener('touchstart', onTouchStart);
      scroller.removeEventListener('scroll', lock);
    });
  }

  private requestOlderRows(): void {
    const rows = this.rowKeys();
    const loadOlder = this.rowDirective.rowFromEnd();
    if (
      !loadOlder ||
      !this.rowPositions.estimatedRowHeight ||
      this.visibleSection.top > RENDER_MARGIN_AROUND_VIEWPORT_PX ||
      rows === this.keysAtLastRequest
    )
      return;
    this.keysAtLastRequest = rows;
    loadOlder();
  }
}
