import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  afterRenderEffect,
  ApplicationRef,
  Component,
  computed,
  contentChild,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  TemplateRef,
} from '@angular/core';

/** How far above and below the screen rows are kept. */
const MARGIN = 1_000;

interface View {
  top: number;
  height: number;
}

/** The rows from `start` up to, and without, `end`. */
interface Range {
  start: number;
  end: number;
}

const isSame = (one: Range, other: Range) => one.start === other.start && one.end === other.end;

/**
 * A long list whose rows exist only near the screen, whatever their heights.
 * Put the row inside as a template: `<ng-template let-user>`.
 */
@Component({
  selector: 'app-virtual-rows',
  imports: [NgTemplateOutlet],
  template: `
    <div [style.height.px]="tops()[range().start]"></div>
    @for (row of shownRows(); track row.id) {
      <div class="row">
        <ng-container [ngTemplateOutlet]="template()" [ngTemplateOutletContext]="{ $implicit: row }" />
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
export class VirtualRows<Row extends { id: number }> {
  readonly rows = input.required<readonly Row[]>();
  /** About how high a row is: decides how many are drawn at first. */
  readonly rowHeight = input(100);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  private readonly app = inject(ApplicationRef);
  protected readonly template = contentChild.required<TemplateRef<{ $implicit: Row }>>(TemplateRef);

  /** By row id, of all rows that have been drawn. */
  private readonly heights = signal<ReadonlyMap<number, number>>(new Map());
  /** The part of the list that is on screen. */
  private readonly view = signal<View>({ top: 0, height: innerHeight });

  /** Where each row begins, and after the last one where the list ends. */
  protected readonly tops = computed(() => {
    const heights = this.heights();
    const sum = [...heights.values()].reduce((sum, height) => sum + height, 0);
    const guess = heights.size ? sum / heights.size : this.rowHeight();
    const tops = [0];
    for (const { id } of this.rows()) tops.push(tops[tops.length - 1] + (heights.get(id) ?? guess));
    return tops;
  });
  protected readonly range = computed(() => this.rangeAt(this.view()), { equal: isSame });
  protected readonly shownRows = computed(() => this.rows().slice(this.range().start, this.range().end));

  constructor() {
    const ids = new WeakMap<Element, number>();
    const observer = new ResizeObserver((entries) => this.measure(entries, ids, observer));
    this.destroyRef.onDestroy(() => observer.disconnect());
    afterRenderEffect(() => {
      this.shownRows().forEach(({ id }, i) => {
        const row = this.host.children[i + 1];
        ids.set(row, id);
        observer.observe(row);
      });
    });
    afterNextRender(() => void this.followScrolling());
  }

  private rangeAt({ top, height }: View): Range {
    const tops = this.tops();
    const last = this.rows().length;
    // What lies beyond the screen can wait until the rows on it have been seen.
    const margin = this.heights().size ? MARGIN : 0;
    const rowAt = (place: number) => {
      const next = tops.findIndex((top) => top > place);
      return next < 0 ? last : Math.max(0, next - 1);
    };
    return { start: rowAt(top - margin), end: Math.min(last, rowAt(top + height + margin) + 1) };
  }

  private measure(
    entries: ResizeObserverEntry[],
    ids: WeakMap<Element, number>,
    observer: ResizeObserver,
  ): void {
    const changed = new Map<number, number>();
    for (const { target, borderBoxSize } of entries) {
      const id = ids.get(target);
      const height = borderBoxSize[0].blockSize;
      if (!target.isConnected) observer.unobserve(target);
      // A row has no height while its screen lies under another one.
      else if (id !== undefined && height && height !== this.heights().get(id)) changed.set(id, height);
    }
    if (changed.size)
      this.betweenFrames(() => this.heights.update((heights) => new Map([...heights, ...changed])));
  }

  /** Making a row and painting it take most of a frame's time each: one frame must not do both. */
  private betweenFrames(change: () => void): void {
    requestAnimationFrame(() =>
      setTimeout(() => {
        change();
        this.app.tick();
      }),
    );
  }

  private async followScrolling(): Promise<void> {
    const scroller = await this.host.closest('ion-content')?.getScrollElement();
    if (!scroller) return;
    const follow = () => {
      const above = scroller.getBoundingClientRect().top - this.host.getBoundingClientRect().top;
      const view = { top: above, height: scroller.clientHeight };
      // Most scrolling draws nothing.
      if (!isSame(this.rangeAt(view), this.range())) this.betweenFrames(() => this.view.set(view));
    };
    scroller.addEventListener('scroll', follow, { passive: true });
    this.destroyRef.onDestroy(() => scroller.removeEventListener('scroll', follow));
  }
}
