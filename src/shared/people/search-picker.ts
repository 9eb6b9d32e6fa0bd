import { Component, ElementRef, input, output, viewChild } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { arrowDown, search } from 'ionicons/icons';
import { hasPhysicalKeyboard } from '../../platform/keyboard';
import { EmptyCard } from '../lists/empty-card';
import { LoadFailed } from '../lists/load-failed';
import { LoadingSpinner } from '../lists/loading-spinner';
import type { SearchList } from '../lists/search-list';
import { SEARCH_DELAY_AFTER_TYPING_MS } from '../lists/search-requests';
import { ui } from '../ui';

/** A dialog with a search field. The page puts the list of results inside. */
@Component({
  selector: 'app-search-picker',
  imports: [ui, EmptyCard, LoadFailed, LoadingSpinner, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <h1 class="visually-hidden">{{ placeholder() | translate }}</h1>
        <ion-buttons slot="start">
          <ion-button [attr.aria-label]="'Fechar' | translate" (click)="closed.emit()">
            <ion-icon slot="icon-only" name="arrow-down" />
          </ion-button>
        </ion-buttons>
        <ion-searchbar
          autofocus
          autocomplete="on"
          [debounce]="searchDelayMs"
          [placeholder]="placeholder() | translate"
          [search]="list().query()"
          (input)="list().hasSearchFoundNothing.set(false)"
          (ionInput)="searchTypedText()"
          (keydown.enter)="searchTypedText()"
        />
        <ng-content select="ion-buttons" />
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <p class="visually-hidden" role="status">
        @if (list().hasSearchFoundNothing()) {
          {{ 'Nenhum resultado' | translate }}
        } @else if (list().rows().length; as count) {
          {{ 'Resultados' | translate }}: {{ count }}
        }
      </p>
      @if (list().searching()) {
        <app-loading-spinner />
      } @else if (list().failed()) {
        <app-load-failed (retry)="list().search()" />
      } @else {
        @if (!list().query().trim() && !list().rows().length && !list().hasSearchFoundNothing()) {
          <app-empty-card icon="search" heading="Digite para ver os resultados" />
        }
        <ng-content />
      }
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SearchPicker<Row> {
  readonly list = input.required<SearchList<Row>>();
  readonly placeholder = input('');
  readonly closed = output();

  protected readonly searchDelayMs = SEARCH_DELAY_AFTER_TYPING_MS;

  private readonly searchField = viewChild.required<IonSearchbar, ElementRef<HTMLIonSearchbarElement>>(
    IonSearchbar,
    {
      read: ElementRef,
    },
  );

  constructor() {
    addIcons({ arrowDown, search });
  }

  /** Searches for the text, unless the results for this text are already displayed or being loaded. */
  protected searchFor(text: string): void {
    const { query, rows, searching, hasSearchFoundNothing } = this.list();
    if (text !== query() || !(rows().length || searching() || hasSearchFoundNothing()))
      this.list().onInput(text);
  }

  /** Focuses the search field, except on phones, where the on-screen keyboard would cover the page. */
  focusSearchField(): void {
    if (hasPhysicalKeyboard()) void this.searchField().nativeElement.setFocus();
  }

  protected async searchTypedText(): Promise<void> {
    const input = await this.searchField().nativeElement.getInputElement();
    this.searchFor(input.value);
  }
}
