import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ellipsisHorizontal, exitOutline, people, trash } from 'ionicons/icons';
import { webAddress } from '../../../platform/browser';
import type { ChatTO } from '../../../records/records';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { Avatar } from '../../../shared/people/avatar';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { striptags } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import { kindNames } from '../records';

addIcons({ ellipsisHorizontal, exitOutline, people, trash });

/** The words of a message in one line. */
const plainText = (content: string | undefined): string =>
  striptags((content ?? '').replace(/<br\s*\/?>|\n/g, ' '))
    .replace(/\s+/g, ' ')
    .trim();

/** A conversation in the list: with whom, what was said last, and how much of it is new. */
@Component({
  selector: 'app-conversation-row',
  imports: [ui, Avatar, PersonNamePipe, RelativeTimePipe, TranslatePipe],
  templateUrl: './conversation-row.html',
  styleUrl: './conversation-row.scss',
})
export class ConversationRow {
  readonly chat = input.required<ChatTO>();
  /** Who is writing there at the moment, in words. */
  readonly typing = input<string>();
  readonly selected = input(false);
  readonly chosen = output();
  readonly leave = output();

  protected readonly preview = computed(() => plainText(this.chat().lastPost?.content));
  protected readonly attachment = computed(() => {
    const { id, mimeType = '', mimeTypeIcon } = this.chat().lastPost?.attachment ?? {};
    return id === undefined ? undefined : { icon: webAddress(mimeTypeIcon), name: kindNames[mimeType] ?? '' };
  });
  protected readonly isUnread = computed(() => {
    const { lastPost, unreadedPosts = 0 } = this.chat();
    // One's own may have come after what nobody has read.
    return unreadedPosts > 0 && !!lastPost && (lastPost.myPost || lastPost.readed === false);
  });
}
