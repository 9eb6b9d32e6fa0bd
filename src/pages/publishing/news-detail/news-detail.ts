import { Component, computed, inject, input, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { megaphoneOutline, peopleOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { ReadMarks } from '../../../services/read-marks';
import { Api, path } from '../../../services/server/api';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { AuthorRow } from '../../../shared/article/author-row';
import { CountIcons } from '../../../shared/article/count-icons';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { CommentThread, createServerCallsForComments } from '../../../shared/comment-thread/comment-thread';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import {
  ActionMenu,
  createDeleteAction,
  createEditAction,
  createShowReadersAction,
  type MenuAction,
} from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ui } from '../../../shared/ui';
import type { NewsTO } from '../records';

addIcons({ megaphoneOutline, peopleOutline });

/** A news article with its comments. */
@Component({
  selector: 'page-news-detail',
  imports: [
    ui,
    ActionMenu,
    Article,
    ArticleExtras,
    AuthorRow,
    CommentBar,
    CommentThread,
    CountIcons,
    DetailHeader,
    DetailStatus,
    TranslatePipe,
  ],
  templateUrl: './news-detail.html',
  styleUrl: './news-detail.scss',
})
export class NewsDetail {
  /** The article's id. If missing or empty, the page uses the id of `selectedNews`. */
  readonly id = input<number | string>();
  /** The article as the previous page has loaded it. Displayed until the complete article has loaded. */
  readonly selectedNews = input<NewsTO>();

  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);
  private readonly readMarks = inject(ReadMarks);

  protected readonly commentSource = createServerCallsForComments('news');
  protected readonly commentThread = viewChild(CommentThread);
  protected readonly detail = new Detail<NewsTO>({
    id: () => this.id() || this.selectedNews()?.id,
    initialRecord: () => this.selectedNews(),
    load: (id) => this.api.get(path`/news/${id}`),
    requiredPod: 'News',
    managerRight: 'MANAGER_NEWS',
    onLoaded: ({ id, newEntity, read }) =>
      newEntity && !read && this.readMarks.markContentAsRead('NEWS', 'news', id),
  });

  protected readonly actions = computed<MenuAction[]>(() => {
    const news = this.detail.record();
    if (!news || !this.detail.isManager()) return [];
    return [
      createShowReadersAction(() => this.navigation.push('NewsAuditPage', { selectedNews: news })),
      // The server has no call to edit an article of a work group.
      ...(news.workGroupEntity ? [] : [createEditAction(() => this.openArticleEditForm(news))]),
      createDeleteAction(() => this.detail.delete(this.api.send('DELETE', path`/news/${news.id}`))),
    ];
  });

  private async openArticleEditForm({ id }: NewsTO): Promise<void> {
    await this.navigation.openModal('NewsFormPage', { id });
  }
}
