import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatboxOutline, createOutline, headsetOutline, micOffOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { Avatar } from '../../../shared/people/avatar';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { striptags } from '../../../shared/text/safe-html';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import type { PodcastTO } from '../records';

addIcons({ chatboxOutline, createOutline, headsetOutline, micOffOutline });

/** The company's podcasts, newest first. */
@Component({
  selector: 'page-podcast',
  imports: [
    ui,
    Avatar,
    EmptyCard,
    FooterPodsBar,
    ListContent,
    LocalDatePipe,
    PersonNamePipe,
    PodHeader,
    SpanHtml,
    TranslatePipe,
  ],
  templateUrl: './podcast.html',
  styleUrl: './podcast.scss',
})
export class Podcast {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly podcasts = new PagedList<PodcastTO>(5, (pageNumber, pageSize) =>
    this.api.get('/podcast/list', { pageNumber, pageSize }),
  );

  /**
   * Returns the first 150 characters of the description, followed by "…". HTML tags and entities are never cut in half.
   */
  protected shortenDescription({ description = '' }: PodcastTO): string {
    let shortened = '';
    for (const [part] of description.matchAll(/<[^>]*>|&#?\w+;|[^]/gu)) {
      if (shortened.length + part.length > 150) break;
      shortened += part;
    }
    const isCut = !!striptags(description.slice(shortened.length)).trim();
    return isCut ? shortened.replace(/[\s.,:]*((<[^>]*>\s*)*)$/, '…$1') : description;
  }

  protected openPodcast({ id }: PodcastTO): void {
    void this.navigation.push('PodcastDetail', { id });
  }

  protected openPodcastForm(): void {
    void this.navigation.openModal('PodcastFormPage');
  }
}
