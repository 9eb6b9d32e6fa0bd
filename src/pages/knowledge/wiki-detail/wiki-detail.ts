import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { addOutline, bookOutline, listOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import type { SearchResultTO } from '../../../records/records';
import { Menu } from '../../../services/menu';
import { Api, path } from '../../../services/server/api';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { AuthorRow } from '../../../shared/article/author-row';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import {
  ActionMenu,
  createDeleteAction,
  createEditAction,
  type MenuAction,
} from '../../../shared/headers/action-menu';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { ui } from '../../../shared/ui';
import type { WikiTO } from '../records';

addIcons({ addOutline, bookOutline, listOutline });

/** A wiki page, with its pictures, keywords and files. */
@Component({
  selector: 'page-wiki-detail',
  imports: [ui, ActionMenu, Article, ArticleExtras, AuthorRow, DetailStatus, FooterPodsBar, TranslatePipe],
  templateUrl: './wiki-detail.html',
  styleUrl: './wiki-detail.scss',
})
export class WikiDetailPage {
  readonly id = input<number | string>();
  /**
   * The wiki page from a list or from the search, displayed until the complete page has loaded. If both inputs are
   * given, `id` is ignored.
   */
  readonly selectedWiki = input<WikiTO | SearchResultTO>();
  /** True if the page was opened from the menu. The header then has a menu button. */
  readonly showMenu = input(false);

  private readonly api = inject(Api);
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);

  private readonly wikiId = computed(() => parseRecordId(this.selectedWiki()?.id ?? this.id()));
  protected readonly detail = new Detail<WikiTO>({
    id: () => this.wikiId(),
    initialRecord: () => this.selectedWiki(),
    load: (id) => this.api.get(path`/wiki/${id}`),
    // Users can also open this wiki page if their menu has an entry for it.
    requiredPod: ({ podTypeForMobile, wikiId }) =>
      podTypeForMobile === 'Wiki' || (podTypeForMobile === 'WikiPage' && wikiId === this.wikiId()),
    managerRight: 'MANAGER_WIKI',
  });
  protected readonly wikiSectionTitle = computed(() => this.menu.getPod('Wiki')?.title ?? 'Wiki');
  protected readonly hasMenuButton = computed(() => this.showMenu() || !!this.detail.content()?.homeWiki);

  protected readonly wikiPageMenuActions = computed<MenuAction[]>(() => {
    const wiki = this.detail.content();
    const isUnlocked = this.detail.record() ? !wiki?.lockedWiki : wiki?.lockedWiki === false;
    if (!wiki || !(this.detail.isManager() || isUnlocked)) return [];
    return [
      { text: 'Nova', icon: 'add-outline', run: () => this.navigation.openModal('WikiFormPage') },
      { text: 'Lista de Páginas', icon: 'list-outline', run: () => this.navigation.setRoot('WikiListPage') },
      createEditAction(() => this.editWikiPage(wiki)),
      createDeleteAction(() => this.deleteWikiPage(wiki)),
    ];
  });

  private async editWikiPage({ id }: WikiTO): Promise<void> {
    await this.navigation.openModal('WikiFormPage', { id });
  }

  private async deleteWikiPage({ id }: WikiTO): Promise<void> {
    if (await this.detail.delete(this.api.send('DELETE', path`/wiki/${id}`)))
      await this.navigation.setRoot('WikiListPage');
  }
}
