import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { cafeOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';
import type { BlogTO } from '../records';

addIcons({ cafeOutline });

/** The company's blogs, each with its newest post. */
@Component({
  selector: 'page-blog',
  imports: [ui, Avatar, EmptyCard, FooterPodsBar, ListContent, PodHeader, TranslatePipe],
  templateUrl: './blog.html',
  styleUrl: './blog.scss',
})
export class Blog {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly blogs = new PagedList<BlogTO>(
    10,
    (first, pageSize) => this.api.get('/blog/list', { first, pageSize }),
    { storageKey: 'blogList' },
  );

  protected openNewestBlogPost({ id, lastPost }: BlogTO): void {
    void (lastPost
      ? this.navigation.push('BlogPostDetail', { blogId: id, id: lastPost.id })
      : this.navigation.push('BlogDetail', { id }));
  }
}
