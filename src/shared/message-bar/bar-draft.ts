import { computed, effect, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';
import { map, type Observable } from 'rxjs';
import { reasonOr } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { Outbox, type Written } from './outbox';

interface BarOptions<Thread> {
  /** Names what the text belongs to. */
  place: () => string;
  /** Where it will stand, once that has come. */
  thread: () => Thread | undefined;
  /** Asks the server for the thread. */
  load: () => Observable<Thread>;
  /** What the user has written in it. */
  own: (thread: Thread) => readonly Written[];
  send: (text: string) => Observable<unknown>;
  /** Said when it is not taken. */
  failure?: (error: unknown) => string;
}

/**
 * What somebody writes in a page's message bar: it waits on the device until the server has taken it.
 *
 *     <app-message-bar [text]="draft.text()" (textChange)="draft.write($event)" [busy]="draft.isSending()" ... />
 */
export class BarDraft<Thread> {
  private readonly drafts = inject(Drafts);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  private readonly outbox = inject(Outbox);

  private readonly sending = this.outbox.sending(() => this.options.place());
  readonly isSending = computed(() => this.sending().length > 0);
  /** Without what is on its way. */
  readonly unsent = computed(() => this.drafts.read(this.options.place()));
  readonly text = computed(() => (this.isSending() ? this.sending().join('\n') : this.unsent()));

  constructor(private readonly options: BarOptions<Thread>) {
    effect(() => void this.outbox.bringBack(options.place()));
    effect(() => this.outbox.settle(options.place(), this.known() ?? []));
  }

  write(text: string): void {
    this.drafts.write(this.options.place(), text);
  }

  /** Answers whether the server has taken the text; if not, the user is told, and it stays in the bar. */
  async send(text: string): Promise<boolean> {
    // A second tap comes before the button knows.
    if (this.isSending()) return false;
    const { place, load, own, send, failure = reasonOr('Erro ao postar') } = this.options;
    const outcome = await this.outbox.send(place(), text, {
      known: () => this.known(),
      list: () => load().pipe(map(own)),
      send,
    });
    if (!outcome.ok) {
      void this.messages.presentToast(failure(outcome.error), 'danger');
      return false;
    }
    // By then the thread has been refreshed, with the new text.
    setTimeout(() => void this.host.querySelector('ion-content')?.scrollToBottom(300), 700);
    return true;
  }

  private known(): readonly Written[] | undefined {
    const thread = this.options.thread();
    return thread && this.options.own(thread);
  }
}
