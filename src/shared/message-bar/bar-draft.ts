import { computed, effect, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';
import { AppEvents } from '../../services/app-events';
import { reasonOr } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { Outbox, type Sending, type Written } from './outbox';

/**
 * What somebody writes in a page's message bar: it waits on the device until the server has taken it.
 *
 *     <app-message-bar [text]="draft.text()" (textChange)="draft.write($event)" [busy]="draft.isSending()" ... />
 */
export class BarDraft {
  private readonly drafts = inject(Drafts);
  private readonly events = inject(AppEvents);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);

  private readonly sending = computed(() => this.outbox.sending(this.place()).join('\n'));
  readonly text = computed(() => this.sending() || this.drafts.read(this.place()));
  readonly isSending = computed(() => !!this.sending());

  /** `place` names what the text belongs to, and `known` is what the user has written there, once that has come. */
  constructor(
    private readonly place: () => string,
    private readonly known: () => readonly Written[] | undefined,
  ) {
    effect(() => void this.outbox.bringBack(place()));
    effect(() => this.outbox.settle(place(), known() ?? []));
  }

  write(text: string): void {
    this.drafts.write(this.place(), text);
  }

  /** Answers whether the server has taken the text; if not, the user is told, and it stays in the bar. */
  async send(
    text: string,
    sending: Omit<Sending<unknown>, 'known'>,
    failure = reasonOr('Erro ao postar'),
  ): Promise<boolean> {
    const outcome = await this.outbox.send(this.place(), text, { ...sending, known: this.known });
    if (!outcome.ok) {
      void this.messages.presentToast(failure(outcome.error), 'danger');
      return false;
    }
    // By then the list has been loaded again, with the new text.
    setTimeout(() => void this.host.querySelector('ion-content')?.scrollToBottom(300), 400);
    // The screen may have been left and opened again.
    this.events.publish('reloadPage');
    return true;
  }
}
