import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { Busy, type FailureText, type Outcome } from './busy';
import { Drafts } from './drafts';
import { Messages, type Prompt } from './messages';

interface Step<Result> extends Prompt {
  /** The draft key. An unsent text is offered again only for the same draft key. */
  place: string;
  send: (text: string) => Observable<Result>;
  failure: FailureText;
  /** The error if the user confirms an empty text, which is then not sent. */
  empty?: string;
}

/**
 * Asks the user for a text, such as the reason for a refusal, and sends it. If sending fails, the text is kept as a
 * draft and offered again.
 */
@Service()
export class Reasons {
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);

  /** Returns undefined if the user cancels. */
  async ask<Result>({
    place,
    send,
    failure,
    empty,
    ...prompt
  }: Step<Result>): Promise<Outcome<Result> | undefined> {
    await this.drafts.restored;
    const value = this.drafts.read(place) || prompt.value;
    const text = await this.messages.presentPrompt({ ...prompt, value });
    this.drafts.write(place, text ?? '');
    if (text === '' && empty) void this.messages.presentToast(empty, 'danger');
    if (text === undefined || (!text && empty)) return undefined;
    const outcome = await this.busy.run(send(text), failure);
    if (outcome.ok) this.drafts.write(place, '');
    return outcome;
  }
}
