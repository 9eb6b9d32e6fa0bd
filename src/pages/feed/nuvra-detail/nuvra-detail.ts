import { Component, computed, inject, input, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { searchOutline, shareOutline, thumbsUp, thumbsUpOutline, trashOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import { Api, path } from '../../../services/server/api';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { type CommentServerCalls, CommentThread } from '../../../shared/comment-thread/comment-thread';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { Glyph } from '../../../shared/glyph';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { LocalNumberPipe } from '../../../shared/local-number';
import { SpanHtml } from '../../../shared/text/span-html';
import { TranslationNote } from '../../../shared/text/translation-note';
import { ui } from '../../../shared/ui';
import { PostActions } from '../post/post-actions';
import { PostAuthor } from '../post/post-author';
import { PostMedia } from '../post/post-media';
import type { NuvraTO } from '../records';

addIcons({ searchOutline, shareOutline, thumbsUp, thumbsUpOutline, trashOutline });

const commentSource: CommentServerCalls = {
  toListRequest: (nuvraId) => ['/nuvra/comments', { nuvraId }],
  createPath: '/nuvra/comment',
  toDeletePath: (id) => path`/nuvra/comment/${id}`,
};

/** A post with its comments. */
@Component({
  selector: 'page-nuvra-detail',
  imports: [
    ui,
    CommentBar,
    CommentThread,
    DetailHeader,
    DetailStatus,
    Glyph,
    LocalNumberPipe,
    PostAuthor,
    PostMedia,
    RelativeTimePipe,
    SpanHtml,
    TranslatePipe,
    TranslationNote,
  ],
  templateUrl: './nuvra-detail.html',
  styleUrls: ['../post/post.scss', './nuvra-detail.scss'],
})
export class NuvraDetail {
  /** The id of the post. If it is missing, empty or 0, the id of `selectedNuvra` is used. */
  readonly id = input<number | string>();
  /** The post from the previous page, displayed until the complete post has loaded. */
  readonly selectedNuvra = input<NuvraTO>();

  protected readonly actions = inject(PostActions);
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  private readonly photoViewer = inject(PhotoViewer);

  protected readonly commentSource = commentSource;
  protected readonly likeIcon = thumbsUp;
  protected readonly commentThread = viewChild(CommentThread);
  protected readonly detail = new Detail<NuvraTO>({
    id: () => this.id() || this.selectedNuvra()?.id,
    // A search result contains only the id of a post, so there is nothing to display until the post has loaded.
    initialRecord: () => (this.selectedNuvra()?.creator ? this.selectedNuvra() : undefined),
    load: (id) =>
      this.api.get<NuvraTO>(path`/nuvra/${id}`).pipe(map(this.actions.createStaleLikeCorrector())),
    managerRight: 'MANAGER_NUVRA',
  });
  protected readonly isPostShareable = computed(() => {
    const { nuvraType, nuvraLinkTO } = this.detail.content() ?? {};
    return (
      nuvraType === 'photo' ||
      nuvraType === 'video' ||
      (nuvraType === 'link' && !!nuvraLinkTO && !nuvraLinkTO.internal)
    );
  });

  constructor() {
    this.actions.postLikeChanged
      .pipe(takeUntilDestroyed())
      .subscribe((change) => this.detail.changeRecord(change));
  }

  protected openPostLikers(postId: number): void {
    void this.navigation.push('NuvraLikers', { id: postId });
  }

  /** Opens the photo of the post in the photo viewer. */
  protected fullScreen({ thumbName720x540: photoUrl }: NuvraTO): void {
    if (photoUrl) void this.photoViewer.show({ address: photoUrl });
  }

  protected async deletePost(postId: number): Promise<void> {
    const isDeleted = await this.actions.deletePost(postId);
    if (isDeleted) await this.navigation.setRoot('Nuvra');
    else if (isDeleted === false) this.detail.reload();
  }
}
