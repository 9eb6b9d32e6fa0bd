import { Component, effect, input, untracked } from '@angular/core';
import { ui } from '../ui';
import { InfiniteScrollLoader } from './infinite-scroll-loader';
import { ListStatus, notLoaded } from './list-status';
import type { Shape } from './loading-shape';
import type { PagedList } from './paged-list';

/**
 * The content of a screen that is one list. A pull renews it, its end asks for more, and while it has no rows
 * it says why. What stands inside are its rows, and an `app-empty-card` for when there truly are none.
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
      <app-list-status [list]="list()" [failure]="failure()" [shape]="shape()">
        <ng-content select="app-empty-card" />
      </app-list-status>
      @if (!list().hasAllRows) {
        <app-infinite-scroll-loader [list]="list()" />
      }
    </ion-content>
  `,
  styles: ':host { display: contents }',
})
export class ListContent {
  readonly list = input.required<PagedList<unknown>>();
  readonly shape = input<Shape>('rows');
  /** What is said when nothing could be loaded. */
  readonly failure = input<(error: unknown) => string>(notLoaded);

  constructor() {
    // It may have stood behind another one.
    effect(() => {
      const list = this.list();
      untracked(() => list.state() === 'loaded' && list.refresh());
    });
  }
}
