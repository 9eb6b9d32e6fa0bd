import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, videocamOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Permissions } from '../../../services/permissions';
import { Api } from '../../../services/server/api';
import { PublicationCard } from '../../../shared/article/publication-card';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { VideoTO } from '../records';

addIcons({ createOutline, videocamOutline });

/** The company's videos, newest first. */
@Component({
  selector: 'page-video',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader, PublicationCard, TranslatePipe],
  templateUrl: './video.html',
})
export class Video {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly manager = inject(Permissions).hasPermission('MANAGER_VIDEO');
  protected readonly videos = new PagedList<VideoTO>(
    10,
    // Despite its name, `pageNumber` is the index of the first row.
    (pageNumber, pagesize) => this.api.get('/video/list', { pageNumber, pagesize }),
    { storageKey: 'videoList' },
  );

  protected openVideo(selectedVideoDetail: VideoTO): void {
    void this.navigation.push('VideoDetail', { selectedVideoDetail });
  }

  protected async openVideoForm(): Promise<void> {
    if (await this.navigation.openModal('VideoFormPage')) this.videos.reloadAndScrollToTop();
  }
}
