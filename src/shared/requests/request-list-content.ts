import { Component, computed, input } from '@angular/core';
import { EmptyCard } from '../lists/empty-card';
import { ListContent } from '../lists/list-content';
import { LoadStatus } from '../lists/load-status';
import { ui } from '../ui';
import type { RequestList } from './request-list';

/**
 * The content of a page with a `RequestList`. Put the rows inside this component, and a card for users who can't use
 * the list.
 */
@Component({
  selector: 'app-request-list-content',
  imports: [ui, EmptyCard, ListContent, LoadStatus],
  template: `
    @if (canUserUseList()) {
      <app-list-content [list]="list()">
        <ng-content />
        <app-empty-card [icon]="icon()" [heading]="emptyHeading() ?? defaultHeadingForEmptyList()" />
      </app-list-content>
    } @else {
      <ion-content>
        <app-load-status [resource]="list().offer" />
        @if (list().offer.hasValue()) {
          <ng-content select="app-no-manager-card, app-empty-card" />
        }
      </ion-content>
    }
  `,
  styles: ':host { display: contents }',
})
export class RequestListContent {
  readonly list = input.required<RequestList<unknown>>();
  readonly icon = input.required<string>();
  /** The text for an empty list, if it differs from the usual one. */
  readonly emptyHeading = input<string>();

  protected readonly canUserUseList = computed(
    () => this.list().offer.hasValue() && this.list().offer.value(),
  );
  protected readonly defaultHeadingForEmptyList = computed(() =>
    this.list().status()
      ? 'Não há histórico de solicitações para o filtro selecionado'
      : 'Não há histórico de solicitações',
  );
}
