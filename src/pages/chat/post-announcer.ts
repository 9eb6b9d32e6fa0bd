import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { isChatPostWrittenBy } from '../../records/chat-records';
import type { ChatPostTO } from '../../records/records';
import { Account } from '../../services/account';
import { PersonNamePipe } from '../../shared/people/name-pipes';
import { toPlainText } from '../../shared/text/safe-html';
import { attachmentLabels } from './records';

/** Screen readers read the latest message from a colleague aloud. The component is not visible. */
@Component({
  selector: 'app-post-announcer',
  imports: [PersonNamePipe, TranslatePipe],
  template: `
    <p class="visually-hidden" role="status">
      <!-- Each message gets a new element. Otherwise, a message with the same text as the last one would not be read. -->
      @for (post of colleaguesPosts(); track post) {
        <span>
          {{ post.createdBy.name | personName }}:
          {{
            toPlainText(post.content ?? '') ||
              (attachmentLabels[post.attachment?.mimeType ?? ''] ?? '' | translate)
          }}
        </span>
      }
    </p>
  `,
})
export class PostAnnouncer {
  private readonly account = inject(Account);

  /** The latest message from the websocket. */
  readonly post = input<ChatPostTO>();
  protected readonly colleaguesPosts = computed(() => {
    const [post, userId] = [this.post(), this.account.loggedUser()?.id];
    return post && post.status !== 'JOIN_LEAVE' && !isChatPostWrittenBy(post, userId) ? [post] : [];
  });
  protected readonly attachmentLabels = attachmentLabels;
  protected readonly toPlainText = toPlainText;
}
