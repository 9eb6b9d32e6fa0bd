import { Component, effect, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { catchError, of } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/api';
import { LoadStatus } from '../../../shared/lists/load-status';
import { ui } from '../../../shared/ui';
import type { WikiTO } from '../records';
import { WikiDetailPage } from '../wiki-detail/wiki-detail';
import { WikiListPage } from '../wiki-list/wiki-list';

/** Where the wiki begins: at its home page, or without one at the list of all pages. */
@Component({
  selector: 'page-wiki',
  imports: [ui, LoadStatus, WikiDetailPage, WikiListPage],
  template: `
    @if (home.hasValue()) {
      @if (home.value()?.homeWiki) {
        <page-wiki-detail [id]="home.value()?.id" [showMenu]="true" />
      } @else {
        <page-wiki-list />
      }
    } @else {
      <ion-header><ion-toolbar /></ion-header>
      <ion-content><app-load-status [of]="home" /></ion-content>
    }
  `,
  // The screen within takes this one's place.
  styles: 'page-wiki-detail, page-wiki-list { display: contents }',
})
export class Wiki {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly home = rxResource({
    stream: () => this.api.get<WikiTO | null>('/wiki/home/list').pipe(catchError(() => of(null))),
  });

  constructor() {
    effect(() => {
      if (this.home.hasValue() && !this.home.value()?.homeWiki) this.navigation.standFor('WikiListPage');
    });
  }
}
