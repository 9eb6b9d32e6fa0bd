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

/** A `PagedList`, a `SearchList`, or rows that a screen has put together. */
type Rows<R> =
  | {
      rows(): readonly R[];
      key?(row: R): unknown;
      beginnings?(): number;
      displayed?: WritableSignal<Range | undefined>;
    }
  | readonly R[];

/**
 * A list, however long: its rows exist only near the screen, whatever their heights.
 *
 *     <ion-list class="card">
 *       <app-colleague-row *row="let user of users" [user]="user" />
 *     </ion-list>
 *
 * Whatever comes, goes or grows above the reader, the row before them stays where it is.
 * Rows that a screen puts together need an `id` of their own, also one that is still on its way to the server.
 */
@Directive({ selector: '[row][rowOf]' })
export class Row<R = unknown> {
  readonly rowOf = input.required<Rows<R>>();
  /** About how high a row is: decides how many are drawn at first. */
  readonly rowHeight = input(100);
  /**
   * For a list that is read upwards, like a conversation: it opens at its last row and stays at the end while the
   * reader is there. Called when it is time for older rows, which are put before the others.
   */
  readonly rowFromEnd = input<() => void>();

  readonly template = inject<TemplateRef<Context<R>>>(TemplateRef);
  readonly rows = computed(() => {
    const list = this.rowOf();
    return 'rows' in list ? list.rows() : list;
  });
  /** Of each row another one, whatever the server hands out twice. */
  readonly keys = computed(() => {
    const list = this.rowOf();
    const known = new Set<unknown>();
    return this.rows().map((row) => {
      const key = ('key' in list && list.key?.(row)) || (row as { id?: unknown }).id;
      const own = key === undefined || known.has(key) ? row : key;
      known.add(own);
      return own;
    });
  });
  private readonly view = signal<VirtualRows | undefined>(undefined);
  /** The reader sees the last row. */
  readonly isAtEnd = computed(() => this.view()?.isAtEnd() ?? true);
  /** Brings the reader to the last row, and keeps them there. */
  readonly showEnd = () => this.view()?.showEnd();
  /** Brings a row into sight, also one that is not drawn yet; answers once it stands there. */
  readonly show = (index: number) => this.view()?.show(index);

  constructor() {
    const container = inject(ViewContainerRef);
    const injector = inject(Injector);
    const hasRows = computed(() => this.rows().length > 0);
    // Around no rows there is no list either, for eyes or ears.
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

/** So many frames a row that is looked for has until it stands still. */
const PATIENCE = 20;

/** How far above and below the screen rows are kept. */
const MARGIN = 1_000;
/** This close to its end a list counts as read to the end. */
const NEAR_END = 40;

/** The part of the list that is on screen. */
interface View {
  top: number;
  height: number;
}

/** The rows from `start` up to, and without, `end`. */
interface Range {
  start: number;
  end: number;
}

/** The index of the first row that begins below a height. Asked at each step of the scrolling: callbacks would litter. */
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

const isSame = (one: Range, other: Range) => one.start === other.start && one.end === other.end;

/** What `*row` draws. */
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

  /** By row key, of all rows that have been drawn. */
  private readonly heights = new Map<unknown, number>();
  /** Stands for rows that have not been drawn. Taken once: another one would move what lies below them. */
  private usualHeight?: number;
  /** Rises when heights have changed. */
  private readonly measured = signal(0);
  /** Where each row begins, and after the last one where the list ends. */
  protected readonly tops = computed(() => {
    this.measured();
    return this.topsOf(this.keys());
  });

  /** The part of the list on screen, always up to date. */
  private seen: View = { top: 0, height: innerHeight };
  /** The part that rows are drawn for: most scrolling draws nothing. */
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
  /** The row that was last to be brought into sight. */
  private sought?: number;
  /** Where the list is to be scrolled to once the rows that are being drawn stand and can be seen. */
  private goal?: number;
  /** The reader sees the last row. */
  readonly isAtEnd = signal(true);
  /** How far the browser has told that it has scrolled. */
  private scrolled = 0;
  /** How high all that scrolls is with these rows. */
  private full: { height: number; keys?: readonly unknown[] } = { height: 0 };
  /** The rows to which older ones have been asked for. */
  private announced?: readonly unknown[];

  constructor() {
    effect(() => {
      const keys = this.keys();
      untracked(() => this.moveAlong(keys));
    });
    effect(() => {
      const list = this.item.rowOf();
      if (!('rows' in list && list.beginnings?.()) || !this.scroller) return;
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
    // What it is still to tell was before.
    this.scrolled = 0;
    // The rows on the way there get their true heights only then: `sizes` follows the end.
    this.scroller?.scrollTo({ top: this.scroller.scrollHeight, behavior: 'smooth' });
  }

  async show(index: number): Promise<void> {
    this.sought = index;
    let before = NaN;
    // What has just been drawn is still growing, and moves what follows it.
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
    const usual = this.usualHeight ?? this.item.rowHeight();
    const tops = new Float64Array(keys.length + 1);
    keys.forEach((key, i) => (tops[i + 1] = tops[i] + (this.heights.get(key) ?? usual)));
    return tops;
  }

  /** Moves the view along with the row at its upper edge, or with the list's end. */
  private moveAlong(keys: readonly unknown[]): void {
    const { top, height } = this.seen;
    const { former } = this;
    this.former = keys;
    if (this.isFollowing) {
      this.view.set({ top: this.tops()[keys.length] - height, height });
      return;
    }
    // Who stands before the beginning of a list wants to see what is new in it.
    if (top <= 0 && !this.item.rowFromEnd()) return;
    const before = this.topsOf(former);
    const first = Math.max(0, firstBelow(before, top) - 1);
    const indexes = new Map(keys.map((key, index) => [key, index]));
    const kept = former.findIndex((key, index) => index >= first && indexes.has(key));
    // Where nothing is left of what was being read, the list begins anew.
    if (kept < 0 && former.some((key) => indexes.has(key))) return;
    const shift = kept < 0 ? -top : this.tops()[indexes.get(former[kept])!] - before[kept];
    if (!shift) return;
    // A screen under another one does not tell how far it is scrolled. Where the list has become shorter, the browser moves it by itself.
    this.goal ??= this.scroller?.clientHeight ? this.scroller.scrollTop : this.scrolled;
    this.goal += shift;
    this.seen = { top: top + shift, height };
    this.view.set(this.seen);
  }

  /** Draws the rows at this height of the list, and then scrolls there. */
  private drawAt(top: number): void {
    if (!this.scroller) return;
    const above = this.host.getBoundingClientRect().top - this.scroller.getBoundingClientRect().top;
    this.goal = this.scroller.scrollTop + above + top;
    this.seen = { ...this.seen, top };
    this.view.set(this.seen);
  }

  /** A screen that lies under another one can't be scrolled: it is once it can be seen again. */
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
    // What lies beyond the screen can wait until the rows on it have been seen.
    const margin = this.usualHeight ? MARGIN : 0;
    const rowAt = (height: number) => {
      const next = firstBelow(tops, height);
      return next > last ? last : Math.max(0, next - 1);
    };
    return { start: rowAt(top - margin), end: Math.min(last, rowAt(top + height + margin) + 1) };
  }

  /** Runs before the rows are painted, so that nobody sees them move. */
  private measure(
    entries: ResizeObserverEntry[],
    drawn: WeakMap<Element, unknown>,
    observer: ResizeObserver,
  ): void {
    // How far rows have grown counts from there.
    this.scrollAlong();
    const tops = this.tops();
    const usual = this.usualHeight ?? this.item.rowHeight();
    let isChanged = false;
    let isNew = false;
    let growth = 0;
    for (const { target, borderBoxSize } of entries) {
      const key = drawn.get(target);
      const height = borderBoxSize[0].blockSize;
      if (!target.isConnected) observer.unobserve(target);
      // A row has no height while its screen lies under another one.
      if (!target.isConnected || !drawn.has(target) || !height || height === this.heights.get(key)) continue;
      const index = Number((target as HTMLElement).dataset.index);
      if (tops[index + 1] <= this.seen.top) growth += height - (this.heights.get(key) ?? usual);
      isNew ||= !this.heights.has(key);
      this.heights.set(key, height);
      isChanged = true;
    }
    if (!isChanged) return;
    // One row may grow as another one shrinks: the list then keeps its height, and the reader has left its end.
    // Who jumps to the end wants to be there, too, however high its rows turn out to be.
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

  /** The reader had scrolled to the last row, before rows that were drawn there made the list longer or shorter. */
  private isAtLast(): boolean {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = this.scroller ?? {};
    const end = Math.min(this.full.height, scrollHeight);
    return scrollTop > 0 && this.full.keys === this.keys() && scrollTop + clientHeight >= end - 1;
  }

  /** Making a row and painting it take most of a frame's time each: one frame must not do both. */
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
    // The browser's own way of staying at a row knows nothing of rows that are not drawn.
    scroller.style.overflowAnchor = 'none';
    // Asked for, it would cost a new screen a layout of its own.
    if (this.item.rowFromEnd()) this.scrolled = scroller.scrollTop;
    const look = () => {
      const top = scroller.getBoundingClientRect().top - this.host.getBoundingClientRect().top;
      this.seen = { top, height: scroller.clientHeight };
      if (!isSame(this.rangeAt(this.seen), this.range())) this.betweenFrames(() => this.view.set(this.seen));
    };
    const follow = () => {
      look();
      // Rows that have just come also part the reader from the end; only the reader leaves it.
      if (scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight < NEAR_END)
        this.isAtEnd.set(true);
      else if (scroller.scrollTop < this.scrolled) this.isAtEnd.set(false);
      this.scrolled = scroller.scrollTop;
      this.announceStart();
    };
    scroller.addEventListener('scroll', follow, { passive: true });
    // Also the keyboard, or a picture that has arrived, must not cover the last row.
    const sizes = new ResizeObserver(() => {
      // A screen under another one has no height.
      if (!scroller.clientHeight) return;
      this.full = { height: scroller.scrollHeight, keys: this.keys() };
      if (this.isFollowing) this.stayAtEnd();
      this.scrollAlong();
      // A list that has become shorter may end above what was on show, and no scrolling tells of that.
      if (this.seen.top > this.tops()[this.keys().length]) look();
    });
    sizes.observe(scroller);
    sizes.observe(this.host);
    this.destroyRef.onDestroy(() => {
      scroller.removeEventListener('scroll', follow);
      sizes.disconnect();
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
