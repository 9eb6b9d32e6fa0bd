import { computed, effect, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';
import { AppEvents } from '../../services/app-events';
import { reasonOr } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { type Sending, SingleArrival, type Written } from './single-arrival';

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
  private readonly arrival = inject(SingleArrival);

  readonly text = computed(() => this.drafts.read(this.place()));
  readonly isSending = computed(() => this.arrival.sending(this.place()).length > 0);

  /** `place` names what the text belongs to, and `known` is what the user has written there, once that has come. */
  constructor(
    private readonly place: () => string,
    private readonly known: () => readonly Written[] | undefined,
  ) {
    effect(() => void this.settle(known()));
  }

  write(text: string): void {
    this.drafts.write(this.place(), text);
  }

  /** Takes the text away that stands among these rows, though nobody heard of its arrival. */
  private async settle(rows: readonly Written[] = []): Promise<void> {
    await this.drafts.restored;
    const place = this.place();
    for (const text of this.arrival.settle(place, rows)) this.drafts.takeOut(place, text);
  }

  /** Answers whether the server has taken the text; if not, the user is told, and it stays in the bar. */
  async send(
    text: string,
    sending: Omit<Sending<unknown>, 'known'>,
    failure = reasonOr('Erro ao postar'),
  ): Promise<boolean> {
    if (this.isSending()) return false;
    const place = this.place();
    const outcome = await this.arrival.send(place, text, { ...sending, known: this.known() });
    this.drafts.write(place, outcome.ok ? '' : outcome.rest);
    // By then the list has been loaded again, with the new text.
    if (outcome.ok) setTimeout(() => void this.host.querySelector('ion-content')?.scrollToBottom(300), 400);
    else void this.messages.presentToast(failure(outcome.error), 'danger');
    // The screen may have been left and opened again.
    if (outcome.ok) this.events.publish('reloadPage');
    return outcome.ok;
  }
}
