import { Component, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { chatbubbles, thumbsUp } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { CommentRow } from '../../../shared/comment-thread/comment-row';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { Glyph } from '../../../shared/glyph';
import { LocalNumberPipe } from '../../../shared/local-number';
import { SpanHtml } from '../../../shared/text/span-html';
import { TranslationNote } from '../../../shared/text/translation-note';
import type { NuvraTO } from '../records';
import { PostAuthor } from './post-author';
import { PostMedia } from './post-media';

/** A post in the feed, with its last comment. */
@Component({
  selector: 'app-nuvra-post-card',
  imports: [
    CommentRow,
    Glyph,
    LocalNumberPipe,
    PostAuthor,
    PostMedia,
    RelativeTimePipe,
    SpanHtml,
    TranslatePipe,
    TranslationNote,
  ],
  templateUrl: './post-card.html',
  styleUrls: ['./post.scss', './post-card.scss'],
  host: { role: 'article', class: 'card' },
})
export class NuvraPostCard {
  readonly post = input.required<NuvraTO>();
  /** The id of the group whose feed displays the post. In this feed, posts don't repeat the name of the group. */
  readonly workGroupId = input<number>();
  readonly likeUnlike = output<NuvraTO>();

  private readonly navigation = inject(Navigation);
  protected readonly icons = { chatbubbles, thumbsUp };

  protected openPostDetail(): void {
    void this.navigation.push('NuvraDetail', { selectedNuvra: this.post() });
  }

  protected openPostToWriteComment(): void {
    void this.navigation.pushAndFocusMessageBar('NuvraDetail', { selectedNuvra: this.post() });
  }

  protected openPostLikers(): void {
    void this.navigation.push('NuvraLikers', { id: this.post().id });
  }
}
