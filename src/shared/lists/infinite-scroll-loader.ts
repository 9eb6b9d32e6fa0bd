import { afterRenderEffect, Component, ElementRef, inject, input } from '@angular/core';
import { ui } from '../ui';
import type { PagedList } from './paged-list';
import { RetryNote } from './retry-note';

/** Loads the next page when the user comes near the end of a list, and at once if the list doesn't fill the screen. */
@Component({
  selector: 'app-infinite-scroll-loader',
  imports: [ui, RetryNote],
  template: `
    @if (list().hasNextPageFailed()) {
      <app-retry-note phrase="Não foi possível carregar" (retry)="list().loadNextPage()" />
    }
    <!-- Removed instead of disabled: if Ionic's element is disabled while a page loads, it never requests another one. -->
    @if (!list().hasNextPageFailed() && list().hasNextPage()) {
      <ion-infinite-scroll threshold="1800px" (ionInfinite)="loadNextPage($event.target)">
        <ion-infinite-scroll-content loadingSpinner="crescent" />
      </ion-infinite-scroll>
    }
  `,
  // The spinner takes up space only while a page loads. Without any height, Ionic would never request a page.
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
      // Reading the rows repeats this check after each page, since the list may still not fill the screen.
      list.rows();
      if (list.state() !== 'loaded' || !list.hasNextPage() || list.hasNextPageFailed()) return;
      requestAnimationFrame(() => {
        const { top } = this.host.getBoundingClientRect();
        if (top > 0 && top < innerHeight) list.loadNextPage();
      });
    });
  }

  /** After a failure each scroll would send another request, so there is a pause first. */
  protected loadNextPage(scroll: HTMLIonInfiniteScrollElement): void {
    setTimeout(() => this.list().loadNextPage(scroll), this.list().state() === 'failed' ? 2_000 : 0);
  }
}
