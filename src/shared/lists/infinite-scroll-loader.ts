import { afterRenderEffect, Component, ElementRef, inject, input } from '@angular/core';
import { ui } from '../ui';
import type { PagedList } from './paged-list';
import { RetryNote } from './retry-note';

/** Loads more rows when the user scrolls near the end of a list, or at once if the list doesn't fill the screen. */
@Component({
  selector: 'app-infinite-scroll-loader',
  imports: [ui, RetryNote],
  template: `
    @if (list().hasNextPageFailed()) {
      <app-retry-note phrase="Não foi possível carregar" (retry)="list().loadNextPage()" />
    }
    <!-- This element is removed instead of disabled, because Ionic doesn't always enable it again. -->
    @if (!list().hasNextPageFailed() && list().hasNextPage()) {
      <ion-infinite-scroll threshold="1800px" (ionInfinite)="loadNextPage($event.target)">
        <ion-infinite-scroll-content loadingSpinner="crescent" />
      </ion-infinite-scroll>
    }
  `,
  // Ionic loads more rows only if this element has a height.
  styles: `
    :host {
      display: block;
    }
    ion-infinite-scroll:not(.infinite-scroll-loading) ion-infinite-scroll-content {
      min-height: 8px;
    }
  `,
})
export class InfiniteScrollLoader {
  readonly list = input.required<PagedList<unknown>>();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterRenderEffect((onCleanup) => {
      const list = this.list();
      // Reading `rows` repeats this check each time rows are added, until the list fills the screen.
      list.rows();
      if (list.state() !== 'loaded' || !list.hasNextPage() || list.hasNextPageFailed()) return;
      const root = this.host.closest('ion-content');
      const observer = new IntersectionObserver(
        (entries) => {
          // Dialogs are hidden while their first rows load. The observer reports again when the dialog opens.
          if (!this.host.offsetHeight) return;
          observer.disconnect();
          if (entries.at(-1)?.isIntersecting) list.loadNextPage();
        },
        { root },
      );
      observer.observe(this.host);
      onCleanup(() => observer.disconnect());
    });
  }

  /**
   * If the list could not be loaded, waits before the next request. Otherwise each scroll event would send a request.
   */
  protected loadNextPage(scroll: HTMLIonInfiniteScrollElement): void {
    setTimeout(() => this.list().loadNextPage(scroll), this.list().state() === 'failed' ? 2_000 : 0);
  }
}
