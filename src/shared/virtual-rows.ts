import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  contentChild,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  TemplateRef,
  viewChild,
} from '@angular/core';

/** Rows kept above and below what is on screen. */
const MARGIN = 12;

/**
 * A long list whose rows, all of one height, exist only near the screen.
 * Put the row inside as a template: `<ng-template let-user>`.
 */
@Component({
  selector: 'app-virtual-rows',
  imports: [NgTemplateOutlet],
  template: `
    <div #shown [style.transform]="'translateY(' + start() * rowHeight() + 'px)'">
      @for (row of shownRows(); track row.id) {
        <ng-container [ngTemplateOutlet]="template()" [ngTemplateOutletContext]="{ $implicit: row }" />
      }
    </div>
  `,
  styles: ':host { display: block; overflow: hidden }',
  host: { '[style.height.px]': 'rows().length * rowHeight()' },
})
export class VirtualRows<Row extends { id: number }> {
  readonly rows = input.required<readonly Row[]>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  protected readonly template = contentChild.required<TemplateRef<{ $implicit: Row }>>(TemplateRef);
  private readonly shown = viewChild.required<ElementRef<HTMLElement>>('shown');

  /** A guess until a row has been drawn. */
  protected readonly rowHeight = signal(100);
  private readonly firstVisible = signal(0);
  private readonly visibleCount = computed(() => Math.ceil(innerHeight / this.rowHeight()));
  protected readonly start = computed(() => Math.max(0, this.firstVisible() - MARGIN));
  protected readonly shownRows = computed(() =>
    this.rows().slice(this.start(), this.firstVisible() + this.visibleCount() + MARGIN),
  );

  constructor() {
    afterNextRender(() => {
      this.measureRows();
      void this.followScrolling();
    });
  }

  private measureRows(): void {
    const shown = this.shown().nativeElement;
    const observer = new ResizeObserver(() => {
      if (shown.offsetHeight) this.rowHeight.set(shown.offsetHeight / shown.childElementCount);
    });
    observer.observe(shown);
    this.destroyRef.onDestroy(() => observer.disconnect());
  }

  private async followScrolling(): Promise<void> {
    const scroller = await this.host.closest('ion-content')?.getScrollElement();
    const follow = () => {
      const above = scroller!.getBoundingClientRect().top - this.host.getBoundingClientRect().top;
      // In steps, so that most scrolling draws nothing.
      this.firstVisible.set(Math.max(0, Math.floor(above / this.rowHeight() / 4) * 4));
    };
    scroller?.addEventListener('scroll', follow, { passive: true });
    this.destroyRef.onDestroy(() => scroller?.removeEventListener('scroll', follow));
  }
}
