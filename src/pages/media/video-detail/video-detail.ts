import { Component, computed, inject, input, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { hourglassOutline, videocamOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { ReadMarks } from '../../../services/read-marks';
import { Api, path } from '../../../services/server/api';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { AuthorRow } from '../../../shared/article/author-row';
import { CountIcons } from '../../../shared/article/count-icons';
import { CommentBar } from '../../../shared/comment-thread/comment-bar';
import { CommentThread, createServerCallsForComments } from '../../../shared/comment-thread/comment-thread';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { VideoPlayer } from '../../../shared/files/video-player';
import {
  ActionMenu,
  createDeleteAction,
  createEditAction,
  createShowReadersAction,
  type MenuAction,
} from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ui } from '../../../shared/ui';
import type { VideoTO } from '../records';

addIcons({ hourglassOutline, videocamOutline });

/** A video with its comments. */
@Component({
  selector: 'page-video-detail',
  imports: [
    ui,
    ActionMenu,
    Article,
    ArticleExtras,
    AuthorRow,
    CommentBar,
    CommentThread,
    CountIcons,
    DetailHeader,
    DetailStatus,
    TranslatePipe,
    VideoPlayer,
  ],
  templateUrl: './video-detail.html',
  styleUrl: './video-detail.scss',
})
export class VideoDetail {
  /** The id of the video. If it is missing or empty, the id of `selectedVideoDetail` is used. */
  readonly id = input<number | string>();
  /** The video from the previous page, displayed until the complete record has loaded. */
  readonly selectedVideoDetail = input<VideoTO>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  private readonly readMarks = inject(ReadMarks);

  protected readonly commentSource = createServerCallsForComments('video');
  protected readonly commentThread = viewChild(CommentThread);
  private readonly player = viewChild(VideoPlayer);
  protected readonly detail = new Detail<VideoTO>({
    id: () => this.id() || this.selectedVideoDetail()?.id,
    initialRecord: () => this.selectedVideoDetail(),
    load: (id) => this.api.get(path`/video/${id}`),
    requiredPod: 'Video',
    managerRight: 'MANAGER_VIDEO',
    // Starts the video automatically if the user has opened it from a list.
    onLoaded: () => this.player()?.startVideo(),
  });
  private wasVideoViewCounted = false;

  protected readonly videoMenuActions = computed<MenuAction[]>(() => {
    const video = this.detail.record();
    if (!video || !this.detail.isManager()) return [];
    return [
      createShowReadersAction(() => this.navigation.push('VideoAuditPage', { selectedVideoDetail: video })),
      createEditAction(() => this.editVideo(video)),
      createDeleteAction(() => this.detail.delete(this.api.send('DELETE', path`/video/${video.id}`))),
    ];
  });

  /** Counts one view each time the page is opened, even if the user pauses the video and continues. */
  protected countVideoView(): void {
    const video = this.detail.content();
    if (this.wasVideoViewCounted || !video) return;
    this.wasVideoViewCounted = true;
    this.api.getText(path`/video/read/${video.id}`).subscribe({
      next: () =>
        this.detail.changeRecord((shown) => ({ ...shown, numberOfViews: (shown.numberOfViews ?? 0) + 1 })),
      error: console.error,
    });
    if (video.newEntity && !video.read) this.readMarks.markContentAsRead('VIDEO', 'video', video.id);
  }

  private async editVideo({ id }: VideoTO): Promise<void> {
    await this.navigation.openModal('VideoFormPage', { id });
  }
}
