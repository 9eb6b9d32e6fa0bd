import { computed, effect, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';
import { map, type Observable } from 'rxjs';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/overlays/messages';
import { errorMessageOr } from '../../services/server/server-errors';
import { Outbox, type ServerMessage } from './outbox';

interface MessageBarDraftOptions<Conversation> {
  /** The key for storing the unsent text on the device. Each conversation has its own key. */
  draftKey: () => string;
  /** Returns the displayed conversation, or undefined until the server has responded. */
  getConversation: () => Conversation | undefined;
  loadConversation: () => Observable<Conversation>;
  getMessages: (conversation: Conversation) => readonly ServerMessage[];
  /** Returns the conversation with a new message from the user at its end. */
  addMessage: (conversation: Conversation, text: string) => Conversation;
  /** Changes the displayed conversation until the server returns the new message. */
  changeConversation: (change: (conversation: Conversation) => Conversation) => void;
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
 *       (send)="draft.send($event)"
 *     />
 *
 * While a message is being sent, it is already part of the conversation that `addPendingMessages` returns. The page must
 * display this conversation.
 */
export class MessageBarDraft<Conversation> {
  private readonly drafts = inject(Drafts);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);

  private readonly pendingTexts = this.outbox.watchPendingTexts(
    () => this.options.draftKey(),
    () => this.getMessages() ?? [],
  );
  /** The text in the message field. */
  readonly text = computed(() => this.drafts.readDraft(this.options.draftKey()));

  constructor(private readonly options: MessageBarDraftOptions<Conversation>) {
    effect(() => void this.outbox.restoreInterruptedMessages(options.draftKey()));
    effect(() =>
      this.outbox.removeDeliveredTextsFromMessageField(options.draftKey(), this.getMessages() ?? []),
    );
  }

  writeText(text: string): void {
    this.drafts.writeDraft(this.options.draftKey(), text);
  }

  /** Returns the conversation with the messages that are being sent at its end. */
  addPendingMessages(conversation: Conversation): Conversation {
    return this.pendingTexts().reduce(this.options.addMessage, conversation);
  }

  /** Sends the text and returns whether the server has accepted it. If not, the text is put back into the message field. */
  async send(text: string): Promise<boolean> {
    const {
      addMessage,
      changeConversation,
      draftKey,
      loadConversation,
      getMessages,
      send,
      toErrorText = errorMessageOr('Erro ao postar'),
    } = this.options;
    let displaySentMessage = (): void => undefined;
    this.scrollToEndOfPage();
    const outcome = await this.outbox.send(draftKey(), text, {
      getMessages: () => this.getMessages(),
      loadMessages: () => loadConversation().pipe(map(getMessages)),
      send: (text, hasArrived) => {
        displaySentMessage = () => {
          if (!hasArrived(this.getMessages() ?? []))
            changeConversation((conversation) => addMessage(conversation, text));
        };
        return send(text);
      },
    });
    if (outcome.ok) {
      displaySentMessage();
      return true;
    }
    void this.messages.presentToast(toErrorText(outcome.error), 'danger');
    this.scrollToEndOfPage();
    return false;
  }

  private getMessages(): readonly ServerMessage[] | undefined {
    const conversation = this.options.getConversation();
    return conversation && this.options.getMessages(conversation);
  }

  /** Scrolls to the new message or the restored text, as soon as a phone has closed its on-screen keyboard. */
  private scrollToEndOfPage(): void {
    setTimeout(() => void this.host.querySelector('ion-content')?.scrollToBottom(300), 400);
  }
}
