import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { micOffOutline, pause, play } from 'ionicons/icons';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { Avatar } from '../../../shared/people/avatar';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { PodcastPlayer } from '../podcast-player';
import type { PodcastTO } from '../records';

addIcons({ micOffOutline, pause, play });

/** A podcast with its audio player. */
@Component({
  selector: 'page-podcast-detail',
  imports: [ui, Avatar, DetailHeader, DetailStatus, SpanHtml, TranslatePipe],
  templateUrl: './podcast-detail.html',
  styleUrl: './podcast-detail.scss',
})
export class PodcastDetail {
  readonly id = input<number | string>();

  private readonly api = inject(Api);
  protected readonly player = inject(PodcastPlayer);

  protected readonly detail = new Detail<PodcastTO>({
    id: () => this.id(),
    load: (id) => this.api.get(path`/podcast/${id}`),
  });
  protected readonly isPodcastInPlayer = computed(
    () => this.player.lastPlayedPodcastId() === this.detail.id(),
  );
  protected readonly isPodcastPlaying = computed(() => this.isPodcastInPlayer() && this.player.isPlaying());

  /** Formats a time as minutes and seconds: 75 seconds are "1:15". */
  protected formatAsMinutesAndSeconds(seconds: number): string {
    const wholeSeconds = Math.floor(seconds);
    return `${Math.floor(wholeSeconds / 60)}:${String(wholeSeconds % 60).padStart(2, '0')}`;
  }
}
