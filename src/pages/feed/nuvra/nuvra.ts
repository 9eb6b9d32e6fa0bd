import { Component, computed, inject, input, signal } from '@angular/core';
import { rxResource, takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, newspaperOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Network } from '../../../platform/network';
import { parseRecordId } from '../../../records/parse-id';
import type { WorkGroupTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { InfiniteScrollLoader } from '../../../shared/lists/infinite-scroll-loader';
import { ListStatus } from '../../../shared/lists/list-status';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { FEED_STORAGE_KEY, PostActions } from '../post/post-actions';
import { NuvraPostCard } from '../post/post-card';
import type { HeadlineTO, NuvraTO } from '../records';
import { GroupBlock } from './group-block';
import { HeadlineSlider } from './headline-slider';

addIcons({ createOutline, newspaperOutline });

/** The company's feed, or the feed of a work group, with the newest posts first. */
@Component({
  selector: 'page-nuvra',
  imports: [
    ui,
    EmptyCard,
    FooterPodsBar,
    GroupBlock,
    HeadlineSlider,
    InfiniteScrollLoader,
    ListStatus,
    LoadingSpinner,
    NuvraPostCard,
    PodHeader,
    TranslatePipe,
  ],
  templateUrl: './nuvra.html',
  styleUrl: './nuvra.scss',
})
export class Nuvra {
  /** If the group is missing or 0, the page shows the feed of the whole company. */
  readonly workGroupId = input<number | string | null>();

  protected readonly actions = inject(PostActions);
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  protected readonly workGroup = signal<WorkGroupTO | undefined>(undefined);
  /** Only members can see the posts of a group. */
  protected readonly canUserSeePosts = computed(() => !this.groupId() || this.workGroup()?.member === true);

  protected readonly posts = new PagedList<NuvraTO>(
    20,
    (pageNumber, pageSize) => {
      if (!this.canUserSeePosts()) return undefined;
      const groupId = this.groupId();
      const url = groupId ? path`/nuvra/timeline/workGroup/${groupId}` : '/nuvra/timeline';
      return this.actions.loadPosts(url, { pageNumber, pageSize });
    },
    { storageKey: () => (this.groupId() ? undefined : FEED_STORAGE_KEY) },
  );
  /** True if the user has published a post that the feed doesn't show yet. */
  protected readonly isNewPostLoading = signal(false);
  protected readonly headlines = rxResource({
    params: () => (this.groupId() ? undefined : true),
    stream: () => this.api.getList<HeadlineTO>('/nuvra/nuvraLastUpdates', { pageSize: 4 }),
  });

  constructor() {
    this.actions.postLikeChanged
      .pipe(takeUntilDestroyed())
      .subscribe((change) => this.posts.changeRows((posts) => posts.map(change)));
    this.actions.postDeleted
      .pipe(takeUntilDestroyed())
      .subscribe((id) => this.posts.removeRows((post) => post.id === id));
    inject(Network)
      .reconnected.pipe(takeUntilDestroyed())
      .subscribe(() => this.headlines.error() && this.headlines.reload());
  }

  protected async openPostForm(): Promise<void> {
    const isPosted = await this.navigation.openModal('NuvraFormPage', { workGroupId: this.groupId() ?? 0 });
    if (!isPosted) return;
    this.isNewPostLoading.set(true);
    this.posts.reloadAndScrollToTop({ complete: () => this.isNewPostLoading.set(false) });
  }
}
