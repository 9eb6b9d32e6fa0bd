import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ellipsisHorizontal } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Messages } from '../../../services/overlays/messages';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { ActionMenu, type MenuAction } from '../../../shared/headers/action-menu';
import { Avatar } from '../../../shared/people/avatar';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { toPlainText } from '../../../shared/text/safe-html';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { LongPress } from './long-press';
import { PostAttachment } from './post-attachment';
import type { PostRow } from './post-rows';

addIcons({ ellipsisHorizontal });

/** A message in a conversation. The user's own messages are on the right, all other messages on the left. */
@Component({
  selector: 'app-post-bubble',
  imports: [
    ui,
    ActionMenu,
    Avatar,
    LongPress,
    LocalDatePipe,
    PersonNamePipe,
    PostAttachment,
    RelativeTimePipe,
    SpanHtml,
    TranslatePipe,
  ],
  templateUrl: './post-bubble.html',
  styleUrl: './post-bubble.scss',
  host: { '[class.mine]': 'post().myPost', '[class.opening]': 'row().isFirstOfGroup' },
})
export class PostBubble {
  readonly row = input.required<PostRow>();

  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly post = computed(() => this.row().post);
  protected readonly isMessagePending = computed(() => !this.post().id);
  protected readonly sentTime = computed(() => new Date(this.post().createdOn));
  protected readonly messageMenuActions = computed<MenuAction[]>(() => {
    const { id: postId, content = '' } = this.post();
    if (this.isMessagePending()) return [];
    // On phones, a long press opens this menu and doesn't select the text, so the menu needs an entry for copying.
    const copy: MenuAction = {
      text: 'Copiar texto',
      run: () => this.copyMessageText(toPlainText(content)),
      runsDuringTap: true,
    };
    const viewers: MenuAction = {
      text: 'Visualizadores',
      run: () => this.navigation.push('MessageMemberList', { postId, isUsersPostViewers: true }),
    };
    return content ? [copy, viewers] : [viewers];
  });

  private async copyMessageText(text: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(text);
      await this.messages.presentToast('Texto copiado', 'success');
    } catch (error) {
      console.error(error);
      await this.messages.presentToast('Não foi possível copiar o texto', 'danger');
    }
  }
}
