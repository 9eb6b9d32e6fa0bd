import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ellipsisHorizontal } from 'ionicons/icons';
import { Avatar } from '../../../shared/people/avatar';
import { LongPress } from '../../../shared/long-press';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { isPending } from './merge-posts';
import { PostAttachment } from './post-attachment';
import type { Row } from './rows';

addIcons({ ellipsisHorizontal });

/** One message: one's own on the right, those of others on the left beside their picture. */
@Component({
  selector: 'app-post-bubble',
  imports: [ui, Avatar, LongPress, PersonNamePipe, PostAttachment, RelativeTimePipe, SpanHtml, TranslatePipe],
  templateUrl: './post-bubble.html',
  styleUrl: './post-bubble.scss',
  host: { '[class.mine]': 'post().myPost', '[class.opening]': 'row().isOpening' },
})
export class PostBubble {
  readonly row = input.required<Row>();
  /** A choice about this message is open. */
  readonly selected = input(false);
  readonly choose = output();

  protected readonly post = computed(() => this.row().post);
  protected readonly isPending = computed(() => isPending(this.post()));
  protected readonly time = computed(() => new Date(this.post().createdOn));

  protected press(): void {
    if (!this.isPending()) this.choose.emit();
  }
}
