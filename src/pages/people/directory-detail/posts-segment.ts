import { Component, inject, input, type OnInit } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatbubblesOutline } from 'ionicons/icons';
import { catchError, of } from 'rxjs';
import { Api, path } from '../../../services/api';
import { UtilServiceProvider } from '../../../services/util';
import { EmptyCard } from '../../../shared/empty-card';
import { InfiniteScrollLoader } from '../../../shared/infinite-scroll-loader';
import { ListStatus } from '../../../shared/list-status';
import { PagedList } from '../../../shared/paged-list';
import { type ChangePost, PostActions } from '../../feed/post/post-actions';
import type { NuvraTO } from '../../feed/records';
import { ProfilePostCard } from './profile-post-card';

addIcons({ chatbubblesOutline });

/** The posts that a person wrote. */
@Component({
  selector: 'app-posts-segment',
  imports: [EmptyCard, InfiniteScrollLoader, ListStatus, ProfilePostCard, TranslatePipe],
  template: `
    @for (post of posts.rows(); track post.id) {
      <app-profile-post-card
        [post]="post"
        [canDelete]="post.myNuvra || managerNuvra()"
        (likeUnlike)="actions.likeUnlike(post, change)"
        (delete)="delete(post.id)"
      />
    }
    <app-list-status [list]="posts">
      <app-empty-card icon="chatbubbles-outline" [heading]="'Não há postagens' | translate" />
    </app-list-status>
    <app-infinite-scroll-loader [list]="posts" />
  `,
})
export class PostsSegment implements OnInit {
  readonly userId = input.required<number>();

  protected readonly actions = inject(PostActions);
  private readonly api = inject(Api);

  protected readonly posts = new PagedList<NuvraTO>(
    10,
    (pageNumber, pageSize) =>
      this.api.get(path`/nuvra/timeline/user/${this.userId()}`, { pageNumber, pageSize }),
    { idle: true },
  );
  protected readonly managerNuvra = toSignal(
    inject(UtilServiceProvider)
      .getBasicOperation('MANAGER_NUVRA')
      .pipe(catchError(() => of(false))),
    { initialValue: false },
  );

  ngOnInit(): void {
    this.reload();
  }

  reload(): void {
    this.posts.clear();
    this.posts.reload();
  }

  protected readonly change: ChangePost = (id, change) =>
    this.posts.change((posts) => posts.map((post) => (post.id === id ? change(post) : post)));

  protected async delete(id: number): Promise<void> {
    if ((await this.actions.delete(id, 'Error ao excluir nuvra')) !== undefined) this.reload();
  }
}
