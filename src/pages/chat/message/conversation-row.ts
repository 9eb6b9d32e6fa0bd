import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ellipsisHorizontal, exitOutline, people, trash } from 'ionicons/icons';
import { toSafeWebAddress } from '../../../platform/browser';
import type { ChatTO } from '../../../records/records';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { Avatar } from '../../../shared/people/avatar';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { striptags } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import { attachmentLabels } from '../records';

addIcons({ ellipsisHorizontal, exitOutline, people, trash });

/** Returns the text of a message as a single line without markup. */
const toSingleLine = (content: string | undefined): string =>
  striptags((content ?? '').replace(/<br\s*\/?>|\n/g, ' '))
    .replace(/\s+/g, ' ')
    .trim();

/** A conversation in the list, with its last message and the number of unread messages. */
@Component({
  selector: 'app-conversation-row',
  imports: [ui, Avatar, PersonNamePipe, RelativeTimePipe, TranslatePipe],
  templateUrl: './conversation-row.html',
  styleUrl: './conversation-row.scss',
})
export class ConversationRow {
  readonly chat = input.required<ChatTO>();
  /** The text to display while a member is typing. */
  readonly typingLabel = input<string>();
  readonly selected = input(false);
  readonly openClick = output();
  readonly leaveClick = output();

  protected readonly lastMessagePreview = computed(() => toSingleLine(this.chat().lastPost?.content));
  protected readonly lastMessageAttachment = computed(() => {
    const { id, mimeType = '', mimeTypeIcon } = this.chat().lastPost?.attachment ?? {};
    return id === undefined
      ? undefined
      : { icon: toSafeWebAddress(mimeTypeIcon), name: attachmentLabels[mimeType] ?? '' };
  });
  protected readonly hasUnreadMessages = computed(() => {
    const { lastPost, unreadedPosts = 0 } = this.chat();
    // The last message may be the user's own although earlier messages are still unread.
    return unreadedPosts > 0 && !!lastPost && (lastPost.myPost || lastPost.readed === false);
  });
}
