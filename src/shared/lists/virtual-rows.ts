import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  afterRenderEffect,
  ApplicationRef,
  booleanAttribute,
  Component,
  computed,
  contentChild,
  DestroyRef,
  Directive,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  TemplateRef,
  untracked,
} from '@angular/core';

type Id = number | string;
interface Row {
  id: Id;
}
interface Context<R> {
  $implicit: R;
  index: number;
}

/** What a long list shows, and how each row looks: `*virtualRow="let user of users()"`. */
@Directive({ selector: '[virtualRow][virtualRowOf]' })
export class VirtualRow<R extends Row = Row> {
  readonly virtualRowOf = input.required<readonly R[]>();
  readonly template = inject<TemplateRef<Context<R>>>(TemplateRef);

  static ngTemplateContextGuard<R extends Row>(
    _directive: VirtualRow<R>,
    _context: unknown,
  ): _context is Context<R> {
    return true;
  }
}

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

/** The place of the first row that begins below a height. Asked at each step of the scrolling: callbacks would litter. */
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

/**
 * A long list whose rows exist only near the screen, whatever their heights:
 *
 *     <app-virtual-rows>
 *       <app-colleague-row *virtualRow="let user of users()" [user]="user" />
 *     </app-virtual-rows>
 *
 * Whatever comes, goes or grows above the reader, the row before them stays where it is.
 *
 * With `fromEnd` the list is read upwards, like a conversation: it opens at its last row and stays at the end
 * while the reader is there. `nearStart` tells that it is time for older rows, which are put before the others.
 * Each row needs an `id` of its own, also one that is still on its way to the server.
 */
@Component({
  selector: 'app-virtual-rows',
  imports: [NgTemplateOutlet],
  template: `
    <div [style.height.px]="tops()[range().start]"></div>
    @for (row of shownRows(); track row.id) {
      <div class="row" [attr.data-place]="range().start + $index">
        <ng-container
          [ngTemplateOutlet]="item().template"
          [ngTemplateOutletContext]="{ $implicit: row, index: range().start + $index }"
        />
      </div>
    }
    <div [style.height.px]="tops()[rows().length] - tops()[range().end]"></div>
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
  /** About how high a row is: decides how many are drawn at first. */
  readonly rowHeight = input(100);
  readonly fromEnd = input(false, { transform: booleanAttribute });
  readonly nearStart = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  private readonly app = inject(ApplicationRef);
  private scroller?: HTMLElement;

  protected readonly item = contentChild.required(VirtualRow);
  protected readonly rows = computed(() => this.item().virtualRowOf());

  /** By row id, of all rows that have been drawn. */
  private readonly heights = new Map<Id, number>();
  /** Stands for rows that have not been drawn. Taken once: another one would move what lies below them. */
  private usualHeight?: number;
  /** Rises when heights have changed. */
  private readonly measured = signal(0);
  /** Where each row begins, and after the last one where the list ends. */
  protected readonly tops = computed(() => {
    this.measured();
    return this.topsOf(this.rows());
  });

  /** The part of the list on screen, always up to date. */
  private seen: View = { top: 0, height: innerHeight };
  /** The part that rows are drawn for: most scrolling draws nothing. */
  private readonly view = signal(this.seen);
  protected readonly range = computed(() => this.rangeAt(this.view()), { equal: isSame });
  protected readonly shownRows = computed(() => this.rows().slice(this.range().start, this.range().end));

  private former: readonly Row[] = [];
  /** How far the reader's row has moved with the rows that are being drawn. */
  private shift = 0;
  /** The reader sees the last row. */
  readonly isAtEnd = signal(true);
  /** The rows to which older ones have been asked for. */
  private announced?: readonly Row[];

  constructor() {
    effect(() => {
      const rows = this.rows();
      untracked(() => this.keepPlace(rows));
    });
    const ids = new WeakMap<Element, Id>();
    const observer = new ResizeObserver((entries) => this.measure(entries, ids, observer));
    this.destroyRef.onDestroy(() => observer.disconnect());
    afterRenderEffect(() => {
      this.shownRows().forEach(({ id }, i) => {
        const row = this.host.children[i + 1];
        if (ids.has(row)) return;
        ids.set(row, id);
        observer.observe(row);
      });
      if (this.shift) this.scroller?.scrollBy({ top: this.shift, behavior: 'instant' });
      this.shift = 0;
    });
    afterNextRender(() => void this.followScrolling());
  }

  private get isFollowing(): boolean {
    return this.fromEnd() && this.isAtEnd();
  }

  private topsOf(rows: readonly Row[]): Float64Array {
    const usual = this.usualHeight ?? this.rowHeight();
    const tops = new Float64Array(rows.length + 1);
    rows.forEach(({ id }, i) => (tops[i + 1] = tops[i] + (this.heights.get(id) ?? usual)));
    return tops;
  }

  /** Moves the view along with the row at its upper edge, or with the list's end. */
  private keepPlace(rows: readonly Row[]): void {
    const { top, height } = this.seen;
    const { former } = this;
    this.former = rows;
    if (this.isFollowing) {
      this.view.set({ top: this.tops()[rows.length] - height, height });
      return;
    }
    // Who stands before the beginning of a list wants to see what is new in it.
    if (top <= 0 && !this.fromEnd()) return;
    const before = this.topsOf(former);
    const first = Math.max(0, firstBelow(before, top) - 1);
    const placeNow = (id: Id, place: number) =>
      rows[place]?.id === id ? place : rows.findIndex((row) => row.id === id);
    const kept = former.findIndex(({ id }, place) => place >= first && placeNow(id, place) >= 0);
    if (kept < 0) return;
    const shift = this.tops()[placeNow(former[kept].id, kept)] - before[kept];
    if (!shift) return;
    this.shift += shift;
    this.seen = { top: top + shift, height };
    this.view.set(this.seen);
  }

  private rangeAt({ top, height }: View): Range {
    const tops = this.tops();
    const last = this.rows().length;
    // What lies beyond the screen can wait until the rows on it have been seen.
    const margin = this.usualHeight ? MARGIN : 0;
    const rowAt = (height: number) => {
      const next = firstBelow(tops, height);
      return next > last ? last : Math.max(0, next - 1);
    };
    return { start: rowAt(top - margin), end: Math.min(last, rowAt(top + height + margin) + 1) };
  }

  /** Runs before the rows are painted, so that nobody sees them move. */
  private measure(entries: ResizeObserverEntry[], ids: WeakMap<Element, Id>, observer: ResizeObserver): void {
    const tops = this.tops();
    const usual = this.usualHeight ?? this.rowHeight();
    let isChanged = false;
    let growth = 0;
    for (const { target, borderBoxSize } of entries) {
      const id = ids.get(target);
      const height = borderBoxSize[0].blockSize;
      if (!target.isConnected) observer.unobserve(target);
      // A row has no height while its screen lies under another one.
      if (!target.isConnected || id === undefined || !height || height === this.heights.get(id)) continue;
      const place = Number((target as HTMLElement).dataset.place);
      if (tops[place + 1] <= this.seen.top) growth += height - (this.heights.get(id) ?? usual);
      this.heights.set(id, height);
      isChanged = true;
    }
    if (!isChanged) return;
    if (growth && !this.isFollowing) {
      this.scroller?.scrollBy({ top: growth, behavior: 'instant' });
      this.seen = { ...this.seen, top: this.seen.top + growth };
    }
    this.betweenFrames(() => {
      this.usualHeight ??= [...this.heights.values()].reduce((sum, h) => sum + h, 0) / this.heights.size;
      this.measured.update((count) => count + 1);
      this.announceStart();
    });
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
    // The browser's own way of keeping the place knows nothing of rows that are not drawn.
    scroller.style.overflowAnchor = 'none';
    // Asked for, it would cost a new screen a layout of its own.
    let scrollTop = this.fromEnd() ? scroller.scrollTop : 0;
    const follow = () => {
      const top = scroller.getBoundingClientRect().top - this.host.getBoundingClientRect().top;
      this.seen = { top, height: scroller.clientHeight };
      // Rows that have just come also part the reader from the end; only the reader leaves it.
      if (scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight < NEAR_END)
        this.isAtEnd.set(true);
      else if (scroller.scrollTop < scrollTop) this.isAtEnd.set(false);
      ({ scrollTop } = scroller);
      if (!isSame(this.rangeAt(this.seen), this.range())) this.betweenFrames(() => this.view.set(this.seen));
      this.announceStart();
    };
    scroller.addEventListener('scroll', follow, { passive: true });
    // Also the keyboard, or a picture that has arrived, must not cover the last row.
    const sizes = new ResizeObserver(() => {
      if (this.isFollowing && scroller.clientHeight) scroller.scrollTop = scroller.scrollHeight;
    });
    sizes.observe(scroller);
    sizes.observe(this.host);
    this.destroyRef.onDestroy(() => {
      scroller.removeEventListener('scroll', follow);
      sizes.disconnect();
    });
  }

  private announceStart(): void {
    const rows = this.rows();
    if (!this.fromEnd() || !this.usualHeight || this.seen.top > MARGIN || rows === this.announced) return;
    this.announced = rows;
    this.nearStart.emit();
  }
}
