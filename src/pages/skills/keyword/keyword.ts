import { Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { person, pricetagsOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Keywords } from '../../../services/keywords';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { SEARCH_DELAY_AFTER_TYPING_MS } from '../../../shared/lists/search-requests';
import { LocalNumberPipe } from '../../../shared/local-number';
import { ui } from '../../../shared/ui';
import type { CountedKeywordTO } from '../records';

addIcons({ person, pricetagsOutline });

/** The interests of the company's people, each with the number of people who share it. */
@Component({
  selector: 'page-keyword',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, LocalNumberPipe, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="Labels">
      <ion-toolbar>
        <ion-searchbar
          [debounce]="searchDebounceMs"
          [placeholder]="'Pesquise interesses' | translate"
          [(search)]="searchText"
        />
      </ion-toolbar>
    </app-pod-header>
    <app-list-content [list]="keywords">
      <ion-list class="card">
        <ion-item
          *row="let keyword of keywords"
          button
          lines="inset"
          [detail]="false"
          (click)="openKeywordDetail(keyword)"
        >
          <ion-label class="ion-text-wrap">{{ keyword.name }}</ion-label>
          <ion-badge slot="end" color="secondary">
            {{ keyword.countUsers ?? 0 | localNumber }} <ion-icon name="person" aria-hidden="true" />
            <span class="visually-hidden">{{ 'Pessoas' | translate }}</span>
          </ion-badge>
        </ion-item>
      </ion-list>
      <app-empty-card icon="pricetags-outline" heading="Nenhum interesse encontrado" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
})
export class Labels {
  private readonly navigation = inject(Navigation);
  private readonly keywordService = inject(Keywords);

  protected readonly searchDebounceMs = SEARCH_DELAY_AFTER_TYPING_MS;
  protected readonly searchText = signal('');
  private readonly searchQuery = computed(() => this.searchText().trim());
  protected readonly keywords = new PagedList<CountedKeywordTO>(20, (start, length) =>
    this.keywordService
      .getKeywordsPagination(start, length, this.searchQuery())
      .pipe(map(({ data }) => data)),
  );

  protected openKeywordDetail(selectedKeyWord: CountedKeywordTO): void {
    void this.navigation.push('KeywordDetail', { selectedKeyWord });
  }
}
