import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, megaphoneOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { Permissions } from '../../../services/permissions';
import { Api, path } from '../../../services/server/api';
import { PublicationCard } from '../../../shared/article/publication-card';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { NewsTO } from '../records';

addIcons({ createOutline, megaphoneOutline });

/** The news of the company or of a work group. */
@Component({
  selector: 'page-news',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader, PublicationCard, TranslatePipe],
  templateUrl: './news.html',
})
export class News {
  /** The id of the work group. Missing or 0 for the company's news. */
  readonly workGroupId = input<number | string>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  private readonly isNewsManager = inject(Permissions).hasPermission('MANAGER_NEWS');
  /** Only news managers can write company news. In a work group, every member can write news. */
  protected readonly canUserCreateArticle = computed(() => !!this.groupId() || this.isNewsManager());
  protected readonly news = new PagedList<NewsTO>(
    10,
    (first, pageSize) => {
      const groupId = this.groupId();
      const url = groupId ? path`/news/list/group/${groupId}` : '/news/list';
      return this.api.get(url, { first, pageSize });
    },
    { storageKey: () => (this.groupId() ? undefined : 'newsList') },
  );

  protected openArticle(selectedNews: NewsTO): void {
    this.news.changeRows((rows) =>
      rows.map((row) => (row.id === selectedNews.id ? { ...row, newEntity: false, read: true } : row)),
    );
    void this.navigation.push('NewsDetail', { selectedNews });
  }

  protected async openNewArticleForm(): Promise<void> {
    const workGroupId = this.groupId() ?? 0;
    if (await this.navigation.openModal('NewsFormPage', { workGroupId })) this.news.reloadAndScrollToTop();
  }
}
