import { Component, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { chatbubblesOutline } from 'ionicons/icons';
import { Permissions } from '../../../services/permissions';
import { path } from '../../../services/server/api';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { InfiniteScrollLoader } from '../../../shared/lists/infinite-scroll-loader';
import { ListStatus } from '../../../shared/lists/list-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { PostActions } from '../../feed/post/post-actions';
import type { NuvraTO } from '../../feed/records';
import { ProfilePostCard } from './profile-post-card';

addIcons({ chatbubblesOutline });

/** The posts that a person has written. */
@Component({
  selector: 'app-posts-segment',
  imports: [ui, EmptyCard, InfiniteScrollLoader, ListStatus, ProfilePostCard],
  template: `
    <app-profile-post-card
      *row="let post of posts"
      [post]="post"
      [canDelete]="post.myNuvra || !!managerNuvra()"
      (likeUnlike)="postActions.likeUnlike(post)"
      (deleteTapped)="deletePost(post.id)"
    />
    <app-list-status [list]="posts">
      <app-empty-card icon="chatbubbles-outline" heading="Não há postagens" />
    </app-list-status>
    <app-infinite-scroll-loader [list]="posts" />
  `,
})
export class PostsSegment {
  readonly userId = input.required<number>();

  protected readonly postActions = inject(PostActions);

  protected readonly posts = new PagedList<NuvraTO>(10, (pageNumber, pageSize) =>
    this.postActions.loadPosts(path`/nuvra/timeline/user/${this.userId()}`, { pageNumber, pageSize }),
  );
  protected readonly managerNuvra = inject(Permissions).hasPermission('MANAGER_NUVRA');

  constructor() {
    this.postActions.postLikeChanged
      .pipe(takeUntilDestroyed())
      .subscribe((change) => this.posts.changeRows((posts) => posts.map(change)));
    this.postActions.postDeleted
      .pipe(takeUntilDestroyed())
      .subscribe((id) => this.posts.removeRows((post) => post.id === id));
  }

  reload(): void {
    this.posts.reload();
  }

  protected async deletePost(postId: number): Promise<void> {
    if ((await this.postActions.deletePost(postId, 'Error ao excluir nuvra')) === false) this.reload();
  }
}
