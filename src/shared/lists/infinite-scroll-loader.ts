import { afterRenderEffect, Component, ElementRef, inject, input } from '@angular/core';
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
      <ion-infinite-scroll threshold="1800px" (ionInfinite)="next($event.target)">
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

  constructor() {
    afterRenderEffect(() => {
      const list = this.list();
      // Each page may still leave room for the next one.
      list.rows();
      if (list.state() !== 'loaded' || !list.hasMore() || list.nextFailed()) return;
      requestAnimationFrame(() => {
        const { top } = this.host.getBoundingClientRect();
        if (top > 0 && top < innerHeight) list.next();
      });
    });
  }

  /** A server in trouble is not asked at each move of the reader's. */
  protected next(scroll: HTMLIonInfiniteScrollElement): void {
    setTimeout(() => this.list().next(scroll), this.list().state() === 'failed' ? 2_000 : 0);
  }
}
