import { computed, effect, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';
import { map, type Observable } from 'rxjs';
import { errorMessageOr } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { Outbox, type ServerMessage } from './outbox';

interface MessageBarDraftOptions<Thread> {
  /** The key for storing the unsent text on the device. Each conversation has its own key. */
  draftKey: () => string;
  /** Returns the conversation that the message belongs to, or undefined until the conversation has loaded. */
  getConversation: () => Thread | undefined;
  loadConversation: () => Observable<Thread>;
  getMessages: (thread: Thread) => readonly ServerMessage[];
  send: (text: string) => Observable<unknown>;
  /** Returns the error message to display if sending fails. */
  toErrorText?: (error: unknown) => string;
}

/**
 * The text in the message bar of a page. The text is stored on the device until the server has accepted it.
 *
 *     <app-message-bar
 *       [text]="draft.text()"
 *       (textChange)="draft.writeText($event)"
 *       [textBeingSent]="draft.textBeingSent()"
 *       (send)="draft.send($event)"
 *     />
 */
export class MessageBarDraft<Thread> {
  private readonly drafts = inject(Drafts);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);

  private readonly pendingTexts = this.outbox.watchPendingTexts(() => this.options.draftKey());
  /** The text that has left the message field, but that the server has not accepted yet. */
  readonly textBeingSent = computed(() => this.pendingTexts().join('\n'));
  /** The text in the message field. */
  readonly text = computed(() => this.drafts.readDraft(this.options.draftKey()));

  constructor(private readonly options: MessageBarDraftOptions<Thread>) {
    effect(() => void this.outbox.restoreInterruptedMessages(options.draftKey()));
    effect(() =>
      this.outbox.removeDeliveredTextsFromMessageField(options.draftKey(), this.getMessages() ?? []),
    );
  }

  writeText(text: string): void {
    this.drafts.writeDraft(this.options.draftKey(), text);
  }

  /** Sends the text and returns whether the server has accepted it. If not, the text stays in the message field. */
  async send(text: string): Promise<boolean> {
    // Ignores a second tap on the send button.
    if (this.textBeingSent()) return false;
    const {
      draftKey,
      loadConversation,
      getMessages,
      send,
      toErrorText = errorMessageOr('Erro ao postar'),
    } = this.options;
    const outcome = await this.outbox.send(draftKey(), text, {
      getMessages: () => this.getMessages(),
      loadMessages: () => loadConversation().pipe(map(getMessages)),
      send,
    });
    if (!outcome.ok) {
      void this.messages.presentToast(toErrorText(outcome.error), 'danger');
      return false;
    }
    // Scrolls down when the conversation has been refreshed and shows the new message.
    setTimeout(() => void this.host.querySelector('ion-content')?.scrollToBottom(300), 700);
    return true;
  }

  private getMessages(): readonly ServerMessage[] | undefined {
    const thread = this.options.getConversation();
    return thread && this.options.getMessages(thread);
  }
}
