import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { rxResource, takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, newspaperOutline } from 'ionicons/icons';
import { Navigation } from '../../../app/navigation';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { UtilServiceProvider } from '../../../services/util';
import { EmptyCard } from '../../../shared/empty-card';
import { FooterPodsBar } from '../../../shared/footer-pods-bar';
import { InfiniteScrollLoader } from '../../../shared/infinite-scroll-loader';
import { ListStatus } from '../../../shared/list-status';
import { PagedList } from '../../../shared/paged-list';
import { PodHeader } from '../../../shared/pod-header';
import type { WorkGroupTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';
import { uniqueById } from '../../../shared/unique';
import { VirtualRows } from '../../../shared/virtual-rows';
import { wholeId } from '../../../shared/whole-id';
import { PostActions } from '../post/post-actions';
import { NuvraPostCard } from '../post/post-card';
import type { HeadlineTO, NuvraTO } from '../records';
import { GroupBlock } from './group-block';
import { HeadlineSlider } from './headline-slider';

addIcons({ createOutline, newspaperOutline });

/** What the company talks about, newest first; or what one of its work groups does. */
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
    NuvraPostCard,
    PodHeader,
    TranslatePipe,
    VirtualRows,
  ],
  templateUrl: './nuvra.html',
  styleUrl: './nuvra.scss',
})
export class Nuvra {
  /** Missing and 0 mean the whole company. */
  readonly workGroupId = input<number | string | null>();

  private readonly actions = inject(PostActions);
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  private readonly util = inject(UtilServiceProvider);

  protected readonly groupId = computed(() => wholeId(this.workGroupId()) || undefined);
  protected readonly workGroup = signal<WorkGroupTO | undefined>(undefined);
  /** A group keeps its posts to its members. */
  protected readonly isOpen = computed(() => !this.groupId() || this.workGroup()?.member === true);

  protected readonly posts = new PagedList<NuvraTO>(
    20,
    (pageNumber, pageSize) => {
      const groupId = this.groupId();
      const url = groupId ? path`/nuvra/timeline/workGroup/${groupId}` : '/nuvra/timeline';
      return this.api.get(url, { pageNumber, pageSize });
    },
    { idle: true, storedAs: () => (this.groupId() ? undefined : 'nuvraList') },
  );
  protected readonly shownPosts = computed(() => uniqueById(this.posts.rows()));
  protected readonly headlines = rxResource({
    params: () => (this.groupId() ? undefined : true),
    stream: () => this.api.get<HeadlineTO[]>('/nuvra/nuvraLastUpdates', { pageSize: 4 }),
  });

  constructor() {
    const events = inject(AppEvents);
    effect(() => {
      const isOpen = this.isOpen();
      untracked(() => (isOpen ? this.posts.reload() : this.posts.clear()));
    });
    effect(() => {
      if (this.posts.state() !== 'failed') return;
      untracked(() => {
        // With posts on show, nothing else would tell that these are the old ones.
        if (this.posts.rows().length)
          void this.util.presentToast(this.util.translate('Não foi possível carregar'), 'danger');
        // Perhaps the user no longer belongs to the group.
        if (this.groupId()) events.publish('reloadWorkgroup');
      });
    });
    events
      .on('reloadPage')
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        if (this.isOpen()) this.posts.renew();
      });
  }

  protected likeUnlike(post: NuvraTO): void {
    void this.actions.likeUnlike(post, (id, change) =>
      this.posts.change((rows) => rows.map((row) => (row.id === id ? change(row) : row))),
    );
  }

  protected async presentFormModal(): Promise<void> {
    const isPosted = await this.navigation.openModal(
      'NuvraFormPage',
      { workGroupId: this.groupId() ?? 0 },
      { insistent: true },
    );
    if (isPosted) this.posts.reload();
  }
}
