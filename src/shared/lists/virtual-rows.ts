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

interface Context<R> {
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
type Rows<R> = RowList<R> | readonly R[];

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
  readonly rowOf = input.required<Rows<R>>();
  /** The estimated height of a row in pixels. It decides how many rows are drawn first. */
  readonly rowHeight = input(100);
  /**
   * For lists with the newest row at the end, such as conversations. The list opens at its end and stays there until
   * the user scrolls up. The function is called when the user comes near the start, and must put older rows before the
   * others.
   */
  readonly rowFromEnd = input<() => void>();

  readonly template = inject<TemplateRef<Context<R>>>(TemplateRef);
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
  private readonly view = signal<VirtualRows | undefined>(undefined);
  /** The user has scrolled to the last row. */
  readonly isAtEnd = computed(() => this.view()?.isAtEnd() ?? true);
  /** Scrolls to the last row and stays there when rows are added. */
  readonly showEnd = () => this.view()?.showEnd();
  /** Scrolls to a row, even if it is not drawn yet. The promise resolves when the row has reached its place. */
  readonly show = (index: number) => this.view()?.show(index);

  constructor() {
    const container = inject(ViewContainerRef);
    const injector = inject(Injector);
    const hasRows = computed(() => this.rows().length > 0);
    // Without rows the surrounding `ion-list` must be empty: it is then hidden, also from screen readers.
    effect(() => {
      const isShown = hasRows();
      untracked(() => {
        container.clear();
        this.view.set(isShown ? container.createComponent(VirtualRows, { injector }).instance : undefined);
      });
    });
  }

  static ngTemplateContextGuard<R>(_row: Row<R>, _context: unknown): _context is Context<R> {
    return true;
  }
}

/** `show` follows a row for at most this many frames while the rows above it change their heights. */
const PATIENCE = 20;

/** Rows are drawn up to this distance above and below the viewport. */
const MARGIN = 1_000;
/** Up to this distance from its end, the list counts as scrolled to the end. */
const NEAR_END = 40;

/** The part of the list in the viewport, in pixels. */
interface View {
  top: number;
  height: number;
}

/** The indexes of rows, without `end` itself. */
interface Range {
  start: number;
  end: number;
}

/**
 * Finds the first row that begins below `height`. Runs for each scroll event, so it uses no callbacks, which would have
 * to be garbage-collected.
 */
function firstBelow(tops: Float64Array, height: number): number {
  let low = 0;
  let high = tops.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (tops[middle] > height) high = middle;
    else low = middle + 1;
  }
  return low;
}

const isSame = (a: Range, b: Range) => a.start === b.start && a.end === b.end;

/**
 * Draws the rows of `*row` that are near the viewport, between two empty elements as high as the rows that are not
 * drawn.
 *
 * - `heights` has the height of each row that was drawn. For all other rows `usualHeight` counts, the average of the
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
    <div [style.height.px]="tops()[range().start]"></div>
    @for (row of shownRows(); track row.key) {
      <div class="row" [attr.data-index]="range().start + $index">
        <ng-container
          [ngTemplateOutlet]="item.template"
          [ngTemplateOutletContext]="{ $implicit: row.of, index: range().start + $index }"
        />
      </div>
    }
    <div [style.height.px]="tops()[keys().length] - tops()[range().end]"></div>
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
  private scroller?: HTMLElement;

  protected readonly item = inject<Row>(Row);
  protected readonly keys = this.item.keys;

  /** The heights of all rows that were drawn, by row key. */
  private readonly heights = new Map<unknown, number>();
  /**
   * The estimated height of rows that were not drawn yet. It never changes, since that would move the rows below them.
   */
  private usualHeight?: number;
  /** Increases when `heights` has changed. */
  private readonly measured = signal(0);
  /** The top of each row, followed by the height of the whole list. */
  protected readonly tops = computed(() => {
    this.measured();
    return this.topsOf(this.keys());
  });

  /** The part of the list in the viewport. */
  private seen: View = { top: 0, height: innerHeight };
  /** The part of the list that rows are drawn for. */
  private readonly view = signal(this.seen);
  protected readonly range = computed(() => this.rangeAt(this.view()), { equal: isSame });
  protected readonly shownRows = computed(() => {
    const { start, end } = this.range();
    const keys = this.keys();
    return this.item
      .rows()
      .slice(start, end)
      .map((row, i) => ({ of: row, key: keys[start + i] }));
  });

  private former: readonly unknown[] = [];
  /** The index of the row that `show` was last called for. */
  private sought?: number;
  /** Explained at the class. */
  private goal?: number;
  /** The user has scrolled to the last row. */
  readonly isAtEnd = signal(true);
  /** The scroll position at the last scroll event. */
  private scrolled = 0;
  /** The height of the whole scrolled content, and the rows that it was measured with. */
  private full: { height: number; keys?: readonly unknown[] } = { height: 0 };
  /** The rows for which older ones have already been requested. */
  private announced?: readonly unknown[];

  constructor() {
    effect(() => {
      const keys = this.keys();
      untracked(() => this.moveAlong(keys));
    });
    effect(() => {
      const list = this.item.rowOf();
      if (!('rows' in list && list.scrollToTopRequests?.()) || !this.scroller) return;
      this.goal = 0;
      this.seen = { ...this.seen, top: 0 };
      this.scrollAlong();
    });
    effect(() => {
      const list = this.item.rowOf();
      if ('rows' in list) list.displayed?.set(this.range());
    });
    const drawn = new WeakMap<Element, unknown>();
    const observer = new ResizeObserver((entries) => this.measure(entries, drawn, observer));
    this.destroyRef.onDestroy(() => observer.disconnect());
    afterRenderEffect(() => {
      this.shownRows().forEach(({ key }, i) => {
        const row = this.host.children[i + 1];
        if (drawn.has(row)) return;
        drawn.set(row, key);
        observer.observe(row);
      });
      this.scrollAlong();
    });
    afterNextRender(() => void this.followScrolling());
  }

  showEnd(): void {
    this.isAtEnd.set(true);
    // Scroll events from before this call must not count as scrolling up.
    this.scrolled = 0;
    // Rows get their final heights when they are drawn on the way. The observer `sizeObserver` then scrolls to the new end.
    this.scroller?.scrollTo({ top: this.scroller.scrollHeight, behavior: 'smooth' });
  }

  async show(index: number): Promise<void> {
    this.sought = index;
    let before = NaN;
    // New rows are still growing and move the rows below them.
    for (let tries = 0; tries < PATIENCE && this.sought === index; tries++) {
      const row = this.host.querySelector(`:scope > [data-index="${index}"]`);
      if (row) row.scrollIntoView({ block: 'nearest' });
      else this.drawAt(this.tops()[index]);
      const top = row?.getBoundingClientRect().top ?? NaN;
      if (top === before) return;
      before = top;
      await new Promise<void>((resolve) => this.betweenFrames(resolve));
    }
  }

  private get isFollowing(): boolean {
    return !!this.item.rowFromEnd() && this.isAtEnd();
  }

  private topsOf(keys: readonly unknown[]): Float64Array {
    const estimatedHeight = this.usualHeight ?? this.item.rowHeight();
    const tops = new Float64Array(keys.length + 1);
    keys.forEach((key, i) => (tops[i + 1] = tops[i] + (this.heights.get(key) ?? estimatedHeight)));
    return tops;
  }

  /** Keeps the first visible row in place after the rows have changed, or stays at the end of the list. */
  private moveAlong(keys: readonly unknown[]): void {
    const { top, height } = this.seen;
    const { former } = this;
    this.former = keys;
    if (this.isFollowing) {
      this.view.set({ top: this.tops()[keys.length] - height, height });
      return;
    }
    // At the top of the list, the user wants to see new rows.
    if (top <= 0 && !this.item.rowFromEnd()) return;
    const before = this.topsOf(former);
    const first = Math.max(0, firstBelow(before, top) - 1);
    const indexes = new Map(keys.map((key, index) => [key, index]));
    const kept = former.findIndex((key, index) => index >= first && indexes.has(key));
    // None of the rows from the viewport on are left. If there are still some above it, the scroll position stays.
    // Otherwise the list scrolls to its top.
    if (kept < 0 && former.some((key) => indexes.has(key))) return;
    const shift = kept < 0 ? -top : this.tops()[indexes.get(former[kept])!] - before[kept];
    if (!shift) return;
    // A covered page has no scroll position, so the last known one counts. For a visible page the current one counts,
    // since the browser may have moved a list that has become shorter.
    this.goal ??= this.scroller?.clientHeight ? this.scroller.scrollTop : this.scrolled;
    this.goal += shift;
    this.seen = { top: top + shift, height };
    this.view.set(this.seen);
  }

  /** Draws the rows at this distance from the top of the list, and then scrolls there. */
  private drawAt(top: number): void {
    if (!this.scroller) return;
    const above = this.host.getBoundingClientRect().top - this.scroller.getBoundingClientRect().top;
    this.goal = this.scroller.scrollTop + above + top;
    this.seen = { ...this.seen, top };
    this.view.set(this.seen);
  }

  /** Covered pages can't scroll. For those, `goal` is kept until they are visible. */
  private scrollAlong(): void {
    if (this.goal === undefined || !this.scroller?.clientHeight) return;
    this.scroller.scrollTo({ top: this.goal, behavior: 'instant' });
    this.goal = undefined;
  }

  private stayAtEnd(): void {
    if (this.scroller?.clientHeight) this.scroller.scrollTop = this.scroller.scrollHeight;
  }

  private rangeAt({ top, height }: View): Range {
    const tops = this.tops();
    const last = this.keys().length;
    // At first only visible rows are drawn, so that they appear sooner.
    const margin = this.usualHeight ? MARGIN : 0;
    const rowAt = (height: number) => {
      const next = firstBelow(tops, height);
      return next > last ? last : Math.max(0, next - 1);
    };
    return { start: rowAt(top - margin), end: Math.min(last, rowAt(top + height + margin) + 1) };
  }

  /** Runs after the layout and before rows are painted, so that the user doesn't see them move. */
  private measure(
    entries: ResizeObserverEntry[],
    drawn: WeakMap<Element, unknown>,
    observer: ResizeObserver,
  ): void {
    // `growth` below is relative to the position that `goal` stands for.
    this.scrollAlong();
    const tops = this.tops();
    const estimatedHeight = this.usualHeight ?? this.item.rowHeight();
    let isChanged = false;
    let isNew = false;
    let growth = 0;
    for (const { target, borderBoxSize } of entries) {
      const key = drawn.get(target);
      const height = borderBoxSize[0].blockSize;
      if (!target.isConnected) observer.unobserve(target);
      // Rows of a covered page have no height.
      if (!target.isConnected || !drawn.has(target) || !height || height === this.heights.get(key)) continue;
      const index = Number((target as HTMLElement).dataset.index);
      if (tops[index + 1] <= this.seen.top) growth += height - (this.heights.get(key) ?? estimatedHeight);
      isNew ||= !this.heights.has(key);
      this.heights.set(key, height);
      isChanged = true;
    }
    if (!isChanged) return;
    // If one row grows while another one shrinks, the height of the list stays the same, and no observer scrolls to its
    // end. A user who jumps to the end also wants to stay there while its rows get their final heights.
    if (this.isFollowing || (isNew && this.isAtLast())) this.stayAtEnd();
    else if (growth) {
      this.scroller?.scrollBy({ top: growth, behavior: 'instant' });
      this.seen = { ...this.seen, top: this.seen.top + growth };
    }
    this.betweenFrames(() => {
      this.usualHeight ??= [...this.heights.values()].reduce((sum, h) => sum + h, 0) / this.heights.size;
      this.measured.update((count) => count + 1);
      this.announceStart();
    });
  }

  /** True if the list was scrolled to its last row before the rows drawn there have changed its height. */
  private isAtLast(): boolean {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = this.scroller ?? {};
    const end = Math.min(this.full.height, scrollHeight);
    return scrollTop > 0 && this.full.keys === this.keys() && scrollTop + clientHeight >= end - 1;
  }

  /** Drawing a row and painting it each take most of a frame, so they are done in separate frames. */
  private betweenFrames(change: () => void): void {
    requestAnimationFrame(() =>
      setTimeout(() => {
        if (this.destroyRef.destroyed) return;
        change();
        this.app.tick();
      }),
    );
  }

  private async followScrolling(): Promise<void> {
    const scroller = await this.host.closest('ion-content')?.getScrollElement();
    if (!scroller || this.destroyRef.destroyed) return;
    this.scroller = scroller;
    // The browser's scroll anchoring doesn't know the rows that are not drawn.
    scroller.style.overflowAnchor = 'none';
    // Reading the scroll position forces a layout, so this is done only where it is needed.
    if (this.item.rowFromEnd()) this.scrolled = scroller.scrollTop;
    const updateSeen = () => {
      const top = scroller.getBoundingClientRect().top - this.host.getBoundingClientRect().top;
      this.seen = { top, height: scroller.clientHeight };
      if (!isSame(this.rangeAt(this.seen), this.range())) this.betweenFrames(() => this.view.set(this.seen));
    };
    const onScroll = () => {
      updateSeen();
      // New rows also increase the distance to the end. Only scrolling up means that the user has left it.
      if (scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight < NEAR_END)
        this.isAtEnd.set(true);
      else if (scroller.scrollTop < this.scrolled) this.isAtEnd.set(false);
      this.scrolled = scroller.scrollTop;
      this.announceStart();
    };
    scroller.addEventListener('scroll', onScroll, { passive: true });
    // The last row must stay visible when the keyboard opens or a picture has loaded.
    const sizeObserver = new ResizeObserver(() => {
      // A covered page has no height.
      if (!scroller.clientHeight) return;
      this.full = { height: scroller.scrollHeight, keys: this.keys() };
      if (this.isFollowing) this.stayAtEnd();
      this.scrollAlong();
      // A list that has become shorter may now end above the viewport, without a scroll event.
      if (this.seen.top > this.tops()[this.keys().length]) updateSeen();
    });
    sizeObserver.observe(scroller);
    sizeObserver.observe(this.host);
    this.destroyRef.onDestroy(() => {
      scroller.removeEventListener('scroll', onScroll);
      sizeObserver.disconnect();
    });
  }

  private announceStart(): void {
    const rows = this.keys();
    const loadOlder = this.item.rowFromEnd();
    if (!loadOlder || !this.usualHeight || this.seen.top > MARGIN || rows === this.announced) return;
    this.announced = rows;
    loadOlder();
  }
}
