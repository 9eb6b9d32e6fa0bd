import type {} from '@ionic/core';
import { computed, ElementRef, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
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
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  private readonly arrival = inject(SingleArrival);

  readonly text = computed(() => this.drafts.read(this.place()));
  readonly isSending = signal(false);

  /** `place` names what the text belongs to. */
  constructor(private readonly place: () => string) {}

  write(text: string): void {
    this.drafts.write(this.place(), text);
  }

  /** Takes the text away that stands among these rows, though nobody heard of its arrival. */
  async settle(rows: readonly Written[]): Promise<void> {
    await this.drafts.restored;
    const place = this.place();
    const text = this.arrival.settle(place, rows);
    if (text !== undefined && text === this.drafts.read(place)) this.drafts.write(place, '');
  }

  /** Answers whether the server has taken the text; if not, the user is told, and it stays in the bar. */
  async send<Row extends Written>(
    text: string,
    sending: Sending<Row, unknown>,
    failure = reasonOr('Erro ao postar'),
  ): Promise<boolean> {
    if (this.isSending()) return false;
    const place = this.place();
    this.isSending.set(true);
    try {
      await firstValueFrom(this.arrival.send(place, text, sending), { defaultValue: undefined });
      this.drafts.write(place, '');
      // By then the list has been loaded again, with the new text.
      setTimeout(() => void this.host.querySelector('ion-content')?.scrollToBottom(300), 400);
      return true;
    } catch (error) {
      void this.messages.presentToast(failure(error), 'danger');
      return false;
    } finally {
      this.isSending.set(false);
    }
  }
}
