import { Component, inject } from '@angular/core';
import { Api } from '../../../services/api';
import { FooterPodsBar } from '../../../shared/footer-pods-bar';
import { InfiniteScrollLoader } from '../../../shared/infinite-scroll-loader';
import { PagedList } from '../../../shared/paged-list';
import { PodHeader } from '../../../shared/pod-header';
import { ui } from '../../../shared/ui';
import { PostActions } from '../post/post-actions';
import { NuvraPostCard } from '../post/post-card';
import type { NuvraTO } from '../records';

/** What the company talks about, newest first. */
@Component({
  selector: 'page-nuvra',
  imports: [ui, FooterPodsBar, InfiniteScrollLoader, NuvraPostCard, PodHeader],
  template: `
    <app-pod-header page="Nuvra" fixedTitle="Timeline" />
    <ion-content>
      <ion-refresher slot="fixed" (ionRefresh)="posts.reload($event.target)">
        <ion-refresher-content refreshingSpinner="crescent" />
      </ion-refresher>
      @for (post of posts.rows(); track post.id) {
        <app-nuvra-post-card [post]="post" (likeUnlike)="likeUnlike($event)" />
      }
      <app-infinite-scroll-loader [list]="posts" />
    </ion-content>
    <app-footer-pods-bar />
  `,
})
export class Nuvra {
  private readonly api = inject(Api);
  private readonly actions = inject(PostActions);

  protected readonly posts = new PagedList<NuvraTO>(
    20,
    (pageNumber, pageSize) => this.api.get('/nuvra/timeline', { pageNumber, pageSize }),
    { storedAs: 'nuvraList' },
  );

  protected likeUnlike(post: NuvraTO): void {
    void this.actions.likeUnlike(post, (id, change) =>
      this.posts.change((rows) => rows.map((row) => (row.id === id ? change(row) : row))),
    );
  }
}
