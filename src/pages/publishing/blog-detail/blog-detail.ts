import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { cafeOutline, createOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/server/api';
import { CountIcons } from '../../../shared/article/count-icons';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { InfiniteScrollLoader } from '../../../shared/lists/infinite-scroll-loader';
import { ListStatus } from '../../../shared/lists/list-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { JobLine } from '../../../shared/people/job-line';
import { PersonRow } from '../../../shared/people/person-row';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import type { BlogPostTO, BlogTO } from '../records';

addIcons({ cafeOutline, createOutline });

/** A blog with its description, authors and posts. */
@Component({
  selector: 'page-blog-detail',
  imports: [
    ui,
    CountIcons,
    DetailHeader,
    DetailStatus,
    EmptyCard,
    InfiniteScrollLoader,
    JobLine,
    ListStatus,
    PersonRow,
    RelativeTimePipe,
    SpanHtml,
    TranslatePipe,
  ],
  templateUrl: './blog-detail.html',
  styleUrl: './blog-detail.scss',
})
export class BlogDetail {
  readonly id = input<number | string>();

  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);

  protected readonly detail = new Detail<BlogTO>({
    id: () => this.id(),
    load: (id) => this.api.get(path`/blog/${id}`),
    managerRight: 'MANAGER_BLOG',
  });
  protected readonly posts = new PagedList<BlogPostTO>(10, (first, pageSize) => {
    const id = this.detail.id();
    return id === undefined ? undefined : this.api.get(path`/blog/${id}/list`, { first, pageSize });
  });
  protected readonly canUserCreatePost = computed(() => {
    const blog = this.detail.record();
    return !!blog && (this.detail.isManager() || blog.userOwner === true);
  });

  protected async openNewPostForm(blogId: number): Promise<void> {
    if (!(await this.navigation.openModal('BlogPostForm', { blogId }))) return;
    this.posts.reloadAndScrollToTop();
  }
}
