import { Component, effect, input, untracked } from '@angular/core';
import { ui } from '../ui';
import { InfiniteScrollLoader } from './infinite-scroll-loader';
import { getLoadErrorHeading, ListStatus } from './list-status';
import type { PlaceholderShape } from './loading-shape';
import type { PagedList } from './paged-list';

/**
 * The content of a page with a single list. Put the rows inside this component, and an `app-empty-card` for the empty
 * list.
 */
@Component({
  selector: 'app-list-content',
  imports: [ui, InfiniteScrollLoader, ListStatus],
  template: `
    <ion-content>
      <ion-refresher slot="fixed" (ionRefresh)="list().reload($event.target)">
        <ion-refresher-content refreshingSpinner="crescent" />
      </ion-refresher>
      <ng-content />
      <app-list-status [list]="list()" [toErrorHeading]="toErrorHeading()" [shape]="shape()">
        <ng-content select="app-empty-card" />
      </app-list-status>
      @if (!list().hasSinglePage) {
        <app-infinite-scroll-loader [list]="list()" />
      }
    </ion-content>
  `,
  styles: ':host { display: contents }',
})
export class ListContent {
  readonly list = input.required<PagedList<unknown>>();
  readonly shape = input<PlaceholderShape>('rows');
  /** Returns the heading of the error message if the list can't be loaded. */
  readonly toErrorHeading = input<(error: unknown) => string>(getLoadErrorHeading);

  constructor() {
    // If the page switches between several lists, the newly displayed list may be outdated.
    effect(() => {
      const list = this.list();
      untracked(() => list.state() === 'loaded' && list.refresh());
    });
  }
}
