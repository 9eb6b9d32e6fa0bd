import { Component, computed, inject, input, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { megaphoneOutline, peopleOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/api';
import { ReadMarks } from '../../../services/read-marks';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { AuthorRow } from '../../../shared/article/author-row';
import { Counts } from '../../../shared/article/counts';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { CommentThread, toComments } from '../../../shared/comment-thread/comment-thread';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { type Action, ActionMenu, auditing, deleting, editing } from '../../../shared/headers/action-menu';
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
    Counts,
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
  /** Any record with the article's id. Its fields are displayed until the article has loaded. */
  readonly selectedNews = input<NewsTO>();

  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);
  private readonly readMarks = inject(ReadMarks);

  protected readonly comments = toComments('news');
  protected readonly thread = viewChild(CommentThread);
  protected readonly detail = new Detail<NewsTO>({
    id: () => this.id() || this.selectedNews()?.id,
    known: () => this.selectedNews(),
    load: (id) => this.api.get(path`/news/${id}`),
    pod: 'News',
    manager: 'MANAGER_NEWS',
    loaded: ({ id, newEntity, read }) => newEntity && !read && this.readMarks.mark('NEWS', 'news', id),
  });

  protected readonly actions = computed<Action[]>(() => {
    const news = this.detail.record();
    if (!news || !this.detail.isManager()) return [];
    return [
      auditing(() => this.navigation.push('NewsAuditPage', { selectedNews: news })),
      // The server has no call to edit an article of a work group.
      ...(news.workGroupEntity ? [] : [editing(() => this.edit(news))]),
      deleting(() => this.detail.delete(this.api.send('DELETE', path`/news/${news.id}`))),
    ];
  });

  private async edit({ id }: NewsTO): Promise<void> {
    await this.navigation.openModal('NewsFormPage', { id });
  }
}
