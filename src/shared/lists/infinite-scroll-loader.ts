import {
  afterNextRender,
  afterRenderEffect,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import { ui } from '../ui';
import type { PagedList } from './paged-list';
import { RetryNote } from './retry-note';

/** The end of a list: asks for the next page when it comes near, also while the list is too short to scroll. */
@Component({
  selector: 'app-infinite-scroll-loader',
  imports: [ui, RetryNote],
  template: `
    @if (list().nextFailed()) {
      <app-retry-note phrase="Não foi possível carregar" (retry)="list().next()" />
    }
    <!-- One that is disabled before it is told that its page has come never asks again. -->
    @if (!list().nextFailed() && list().hasMore()) {
      <ion-infinite-scroll threshold="1800px" (ionInfinite)="list().next($event.target)">
        <ion-infinite-scroll-content loadingSpinner="crescent" />
      </ion-infinite-scroll>
    }
  `,
  // Room for its sign of waiting is taken only while it waits; without any height it would never ask.
  styles: `
    ion-infinite-scroll:not(.infinite-scroll-loading) ion-infinite-scroll-content {
      min-height: 8px;
    }
  `,
})
export class InfiniteScrollLoader {
  readonly list = input.required<PagedList<unknown>>();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private shownRows = 0;

  constructor() {
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const content = this.host.closest('ion-content');
      if (!content) return;
      fromEvent<MouseEvent>(content, 'click', { capture: true })
        .pipe(takeUntilDestroyed(destroyRef))
        .subscribe((event) => this.follow(content, event));
    });
    afterRenderEffect(() => {
      const list = this.list();
      this.shownRows = list.rows().length;
      if (list.state() !== 'loaded' || !list.hasMore() || list.nextFailed()) return;
      requestAnimationFrame(() => {
        const { top } = this.host.getBoundingClientRect();
        if (top > 0 && top < innerHeight) list.next();
      });
    });
  }

  /** As far down in the rows as the tap is in the content. */
  private follow(content: Element, { clientY, target }: MouseEvent): void {
    const list = this.list();
    const row = (target as Element).closest<HTMLElement>('[data-place]');
    if (row) {
      list.reader = Number(row.dataset.place);
      return;
    }
    const scroller = content.shadowRoot?.querySelector('.inner-scroll');
    if (!scroller) return;
    const above = clientY - scroller.getBoundingClientRect().top + scroller.scrollTop;
    const below = Math.max(0, this.host.getBoundingClientRect().top - clientY);
    // `rows()` may hold some already that are not drawn yet.
    list.reader = Math.floor((this.shownRows * above) / (above + below || 1));
  }
}
