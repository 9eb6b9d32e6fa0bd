import {
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  type OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { searchOutline, shareOutline, thumbsUp, thumbsUpOutline, trashOutline } from 'ionicons/icons';
import { Navigation } from '../../../app/navigation';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { PhotoViewer } from '../../../services/photo-viewer';
import { Rights } from '../../../services/rights';
import { type CommentSource, CommentThread } from '../../../shared/comment-thread/comment-thread';
import { DetailHeader } from '../../../shared/detail-header';
import { LoadFailed } from '../../../shared/load-failed';
import { LoadingSpinner } from '../../../shared/loading-spinner';
import { MessageBar } from '../../../shared/message-bar/message-bar';
import { RelativeTimePipe } from '../../../shared/relative-time';
import { SpanHtml } from '../../../shared/span-html';
import { TranslationNote } from '../../../shared/translation-note';
import { ui } from '../../../shared/ui';
import { wholeId } from '../../../shared/whole-id';
import { PostActions } from '../post/post-actions';
import { PostAuthor } from '../post/post-author';
import { PostMedia } from '../post/post-media';
import type { NuvraTO } from '../records';

addIcons({ searchOutline, shareOutline, thumbsUp, thumbsUpOutline, trashOutline });

const comments: CommentSource = {
  list: (nuvraId) => ['/nuvra/comments', { nuvraId }],
  create: '/nuvra/comment',
  remove: (id) => path`/nuvra/comment/${id}`,
};

/** One post in full, with its comments. */
@Component({
  selector: 'page-nuvra-detail',
  imports: [
    ui,
    CommentThread,
    DetailHeader,
    LoadFailed,
    LoadingSpinner,
    MessageBar,
    PostAuthor,
    PostMedia,
    RelativeTimePipe,
    SpanHtml,
    TranslatePipe,
    TranslationNote,
  ],
  templateUrl: './nuvra-detail.html',
  styleUrl: './nuvra-detail.scss',
})
export class NuvraDetail implements OnInit {
  /** Counts unless it is missing, empty or the number 0; then the record does. */
  readonly id = input<number | string>();
  /** Any record with the post's id; what it tells of the post shows at once. */
  readonly selectedNuvra = input<NuvraTO>();

  protected readonly actions = inject(PostActions);
  private readonly api = inject(Api);
  private readonly destroyRef = inject(DestroyRef);
  private readonly events = inject(AppEvents);
  private readonly navigation = inject(Navigation);
  private readonly photos = inject(PhotoViewer);
  private readonly rights = inject(Rights);

  protected readonly commentSource = comments;
  protected readonly thread = viewChild(CommentThread);
  protected readonly post = signal<NuvraTO | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly isManager = signal(false);
  protected readonly isShareable = computed(() => {
    const { nuvraType, nuvraLinkTO } = this.post() ?? {};
    return (
      nuvraType === 'photo' ||
      nuvraType === 'video' ||
      (nuvraType === 'link' && !!nuvraLinkTO && !nuvraLinkTO.internal)
    );
  });

  /** Comments written here, less those removed. */
  private written = 0;

  constructor() {
    this.actions.changes
      .pipe(takeUntilDestroyed())
      .subscribe((change) => this.post.update((post) => post && change(post)));
  }

  ngOnInit(): void {
    // A search result has an id, too, but nothing else of a post.
    if (!this.id() && this.selectedNuvra()?.creator) this.post.set(this.selectedNuvra());
    this.getNuvra();
    this.rights
      .getBasicOperation('MANAGER_NUVRA')
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({ next: (isManager) => this.isManager.set(isManager), error: console.error });
  }

  protected getNuvra(): void {
    const id = wholeId(this.id() || this.selectedNuvra()?.id);
    this.hasFailed.set(id === undefined);
    if (id === undefined) return;
    const withLikes = this.actions.watchLikes();
    const written = this.written;
    this.api
      .get<NuvraTO>(path`/nuvra/${id}`)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (post) => {
          // The server wrote its answer down before these.
          const comments = (post.comments ?? 0) + this.written - written;
          this.post.set(withLikes({ ...post, comments }));
        },
        error: () => this.hasFailed.set(true),
      });
  }

  protected async likeUnlike(post: NuvraTO): Promise<void> {
    if (await this.actions.likeUnlike(post)) this.reloadLists();
  }

  protected setCommentCount(comments = 0): void {
    this.written += comments - (this.post()?.comments ?? 0);
    this.post.update((post) => post && { ...post, comments });
  }

  /** The lists below show the post, too. */
  protected reloadLists(): void {
    this.events.publish('reloadPage');
  }

  protected openLikers(id: number): void {
    void this.navigation.push('NuvraLikers', { id });
  }

  protected fullScreen({ thumbName720x540: address }: NuvraTO): void {
    if (address) void this.photos.show({ address });
  }

  protected async delete(id: number): Promise<void> {
    const isDeleted = await this.actions.delete(id);
    if (isDeleted) await this.navigation.setRoot('Nuvra');
    else if (isDeleted === false) this.getNuvra();
  }
}
