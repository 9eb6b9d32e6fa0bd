import { Component, computed, inject, input, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { cafeOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/server/api';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { CountIcons } from '../../../shared/article/count-icons';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { type CommentServerCalls, CommentThread } from '../../../shared/comment-thread/comment-thread';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import {
  ActionMenu,
  createDeleteAction,
  createEditAction,
  type MenuAction,
} from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';
import type { BlogPostTO } from '../records';

addIcons({ cafeOutline });

const commentSource: CommentServerCalls = {
  toListRequest: (id, first, pageSize) => [path`/blog/post/${id}/comments`, { first, pageSize }],
  isPaged: true,
  createPath: '/blog/post/comment',
  toDeletePath: (id) => path`/blog/post/delete/comment/${id}`,
};

/** A blog post, with its comments if the post allows comments. */
@Component({
  selector: 'page-blog-post-detail',
  imports: [
    ui,
    ActionMenu,
    Article,
    ArticleExtras,
    Avatar,
    CommentBar,
    CommentThread,
    CountIcons,
    DetailHeader,
    DetailStatus,
    TranslatePipe,
  ],
  templateUrl: './blog-post-detail.html',
  styles: `
    app-counts {
      margin-top: 10px;
    }
  `,
})
export class BlogPostDetail {
  readonly id = input<number | string>();
  /** The id of the post's blog. Can be missing if the user has opened the post from a notification. */
  readonly blogId = input<number | string>();

  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);

  protected readonly commentSource = commentSource;
  protected readonly commentThread = viewChild(CommentThread);
  protected readonly detail = new Detail<BlogPostTO>({
    id: () => this.id(),
    load: (id) => this.api.get(path`/blog/post/${id}`),
    managerRight: 'POD_BLOG_MANAGER_BLOG_POST',
  });

  protected readonly postMenuActions = computed<MenuAction[]>(() => {
    const post = this.detail.record();
    if (!post || !(this.detail.isManager() || post.blog?.userOwner === true)) return [];
    return [
      createEditAction(() => this.openPostEditForm(post)),
      createDeleteAction(() =>
        this.detail.delete(this.api.send('DELETE', path`/blog/post/delete/${post.id}`), {
          question: 'Tem certeza que deseja excluir?',
          errorMessage: 'Erro ao excluir postagem',
        }),
      ),
    ];
  });

  private async openPostEditForm({ id }: BlogPostTO): Promise<void> {
    await this.navigation.openModal('BlogPostForm', { blogId: this.blogId(), id });
  }
}
