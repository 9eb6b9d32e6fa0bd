import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { funnel, funnelOutline, search } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { TargetRouter } from '../../../navigation/target-router';
import type { SearchResultTO } from '../../../records/records';
import { Api } from '../../../services/api';
import { Choices } from '../../../services/choices';
import { Menu } from '../../../services/menu';
import { KindIcon } from '../../../shared/kind-icon';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { SearchList } from '../../../shared/lists/search-list';
import { SearchPicker } from '../../../shared/people/search-picker';
import { striptags, toDisplayHtml, toHtml } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';

addIcons({ funnel, funnelOutline, search });

const ALL_CATEGORIES = 'All';

/** Searches the content of all pods, or only of the selected one. */
@Component({
  selector: 'page-search',
  imports: [ui, EmptyCard, KindIcon, SearchPicker, TranslatePipe],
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

  /** The list displays only the first three lines of a title, so empty lines are removed. */
  protected readonly getTitleHtml = ({ title }: SearchResultTO) =>
    toDisplayHtml(toHtml(title)).replace(/<br>(\s*<br>)+/g, '<br>');
  private readonly category = signal(ALL_CATEGORIES);
  protected readonly isFiltered = computed(() => this.category() !== ALL_CATEGORIES);

  protected readonly items = new SearchList((text) =>
    this.api.getList<SearchResultTO>('/search/list', {
      first: 0,
      pagesize: 20,
      text,
      filterByResourceType: this.category(),
    }),
  );

  ngOnInit(): void {
    this.items.onInput(this.searchTerm());
  }

  /** Detail pages display the title as plain text until they have loaded their record, so its HTML tags are removed. */
  protected openResult(result: SearchResultTO): void {
    void this.targetRouter.openSearchResult({ ...result, title: striptags(result.title) });
  }

  protected async showCheckbox(): Promise<void> {
    const pods = this.menu.pods().map(({ title, podType }) => ({ text: title, value: podType }));
    const category = await this.choices.chooseWithRadioButtons(
      [{ text: 'Todas', value: ALL_CATEGORIES }, ...pods],
      'Selecione a categoria',
    );
    if (!category) return;
    this.category.set(category);
    this.items.search();
  }
}
