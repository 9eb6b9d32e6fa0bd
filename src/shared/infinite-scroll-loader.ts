import { afterRenderEffect, Component, ElementRef, inject, input } from '@angular/core';
import type { PagedList } from './paged-list';
import { ui } from './ui';

/** The end of a list: asks for the next page when it comes near, also while the list is too short to scroll. */
@Component({
  selector: 'app-infinite-scroll-loader',
  imports: [ui],
  template: `
    <ion-infinite-scroll threshold="600px" (ionInfinite)="list().next($event.target)">
      <ion-infinite-scroll-content loadingSpinner="crescent" />
    </ion-infinite-scroll>
  `,
})
export class InfiniteScrollLoader {
  readonly list = input.required<PagedList<unknown>>();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private shownRows = 0;

  constructor() {
    afterRenderEffect(() => {
      const list = this.list();
      const { length } = list.rows();
      // An empty page ends this: only the user's own scrolling asks again.
      if (list.state() !== 'loaded' || length === this.shownRows) return;
      this.shownRows = length;
      requestAnimationFrame(() => {
        const { top } = this.host.getBoundingClientRect();
        if (top > 0 && top < innerHeight) list.next();
      });
    });
  }
}
