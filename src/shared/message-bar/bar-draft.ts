import { computed, effect, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';
import { map, type Observable } from 'rxjs';
import { errorMessageOr } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { Outbox, type OwnMessage } from './outbox';

interface BarDraftOptions<Thread> {
  /** The key under which the draft is stored. It names the record that the text belongs to. */
  draftKey: () => string;
  /** Returns the record or the list that the text is added to, or undefined until it has loaded. */
  thread: () => Thread | undefined;
  loadThread: () => Observable<Thread>;
  getOwnMessages: (thread: Thread) => readonly OwnMessage[];
  send: (text: string) => Observable<unknown>;
  /** Returns the text of the error if the message can't be sent. */
  toErrorText?: (error: unknown) => string;
}

/**
 * The text in a page's message bar. It is stored on the device until the server has accepted it.
 *
 *     <app-message-bar [text]="draft.text()" (textChange)="draft.write($event)" [busy]="draft.isSending()" ... />
 */
export class BarDraft<Thread> {
  private readonly drafts = inject(Drafts);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);

  private readonly pendingTexts = this.outbox.watchPendingTexts(() => this.options.draftKey());
  readonly isSending = computed(() => this.pendingTexts().length > 0);
  /** The draft without the text that is being sent. */
  readonly unsentText = computed(() => this.drafts.read(this.options.draftKey()));
  readonly text = computed(() => (this.isSending() ? this.pendingTexts().join('\n') : this.unsentText()));

  constructor(private readonly options: BarDraftOptions<Thread>) {
    effect(() => void this.outbox.restoreInterrupted(options.draftKey()));
    effect(() => this.outbox.removeArrived(options.draftKey(), this.getOwnMessages() ?? []));
  }

  writeText(text: string): void {
    this.drafts.write(this.options.draftKey(), text);
  }

  /** Returns whether the server has accepted the text. If not, an error is displayed and the text stays in the field. */
  async send(text: string): Promise<boolean> {
    // A second tap may come before the button is disabled.
    if (this.isSending()) return false;
    const {
      draftKey,
      loadThread,
      getOwnMessages,
      send,
      toErrorText = errorMessageOr('Erro ao postar'),
    } = this.options;
    const outcome = await this.outbox.send(draftKey(), text, {
      getOwnMessages: () => this.getOwnMessages(),
      loadOwnMessages: () => loadThread().pipe(map(getOwnMessages)),
      send,
    });
    if (!outcome.ok) {
      void this.messages.presentToast(toErrorText(outcome.error), 'danger');
      return false;
    }
    // By then the conversation has been refreshed and contains the new message.
    setTimeout(() => void this.host.querySelector('ion-content')?.scrollToBottom(300), 700);
    return true;
  }

  private getOwnMessages(): readonly OwnMessage[] | undefined {
    const thread = this.options.thread();
    return thread && this.options.getOwnMessages(thread);
  }
}
