import { Component, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatbubbleOutline, thumbsUp, thumbsUpOutline, trashOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { LocalNumberPipe } from '../../../shared/local-number';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { PostAuthor } from '../../feed/post/post-author';
import { PostMedia } from '../../feed/post/post-media';
import type { NuvraTO } from '../../feed/records';

addIcons({ chatbubbleOutline, thumbsUp, thumbsUpOutline, trashOutline });

/** A post on the profile of its author. */
@Component({
  selector: 'app-profile-post-card',
  imports: [ui, LocalNumberPipe, PostAuthor, PostMedia, RelativeTimePipe, SpanHtml, TranslatePipe],
  templateUrl: './profile-post-card.html',
  styleUrls: ['../../feed/post/post.scss', './profile-post-card.scss'],
  host: { role: 'article', class: 'card' },
})
export class ProfilePostCard {
  readonly post = input.required<NuvraTO>();
  readonly canDelete = input(false);
  readonly likeUnlike = output();
  readonly deleteTapped = output();

  private readonly navigation = inject(Navigation);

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
