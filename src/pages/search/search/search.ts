import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { funnel, funnelOutline, search } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { TargetRouter } from '../../../navigation/target-router';
import type { SearchResultTO } from '../../../records/records';
import { Menu } from '../../../services/menu';
import { Choices } from '../../../services/overlays/choices';
import { Api } from '../../../services/server/api';
import { ContentTypeIcon } from '../../../shared/content-type-icon';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { SearchList } from '../../../shared/lists/search-list';
import { SearchPicker } from '../../../shared/people/search-picker';
import { convertPlainTextToHtml, striptags, toSafeHtml } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';

addIcons({ funnel, funnelOutline, search });

const NO_CATEGORY_FILTER = 'All';

/** Searches the whole app, or only the section that the user has selected. */
@Component({
  selector: 'page-search',
  imports: [ui, EmptyCard, ContentTypeIcon, SearchPicker, TranslatePipe],
  templateUrl: './search.html',
  styleUrl: './search.scss',
})
export class SearchPage implements OnInit {
  readonly searchTerm = input('');

  protected readonly navigation = inject(Navigation);
  private readonly targetRouter = inject(TargetRouter);
  private readonly api = inject(Api);
  private readonly choices = inject(Choices);
  private readonly menu = inject(Menu);

  /** Returns a result's title without empty lines, because the list displays only three lines of it. */
  protected readonly getTitleHtml = ({ title }: SearchResultTO) =>
    toSafeHtml(convertPlainTextToHtml(title)).replace(/<br>(\s*<br>)+/g, '<br>');
  private readonly selectedCategory = signal(NO_CATEGORY_FILTER);
  protected readonly hasCategoryFilter = computed(() => this.selectedCategory() !== NO_CATEGORY_FILTER);

  protected readonly items = new SearchList((text) =>
    this.api.getList<SearchResultTO>('/search/list', {
      first: 0,
      pagesize: 20,
      text,
      filterByResourceType: this.selectedCategory(),
    }),
  );

  ngOnInit(): void {
    this.items.onInput(this.searchTerm());
  }

  /** The opened page displays the title as plain text while it loads, so HTML tags are removed from the title. */
  protected openSearchResult(result: SearchResultTO): void {
    void this.targetRouter.openSearchResult({ ...result, title: striptags(result.title) });
  }

  /** Lets the user choose the section of the app in which to search. */
  protected async showCheckbox(): Promise<void> {
    const pods = this.menu.pods().map(({ title, podType }) => ({ text: title, value: podType }));
    const category = await this.choices.letUserChooseWithRadioButtons(
      [{ text: 'Todas', value: NO_CATEGORY_FILTER }, ...pods],
      'Selecione a categoria',
    );
    if (!category) return;
    this.selectedCategory.set(category);
    this.items.search();
  }
}
