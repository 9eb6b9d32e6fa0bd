import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { Busy, type FailureText, type Outcome } from './busy';
import { Drafts } from './drafts';
import { Messages, type Prompt } from './messages';

interface Step<Answer> extends Prompt {
  /** Names what it is typed for: nothing else is offered this text. */
  place: string;
  send: (text: string) => Observable<Answer>;
  failure: FailureText;
  /** Said in place of sending an empty text. */
  empty?: string;
}

/** Sends what somebody types into a question, such as why they refuse. Until the server has it, the question has it again. */
@Service()
export class Reasons {
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);

  /** Nothing if the user changed their mind. */
  async ask<Answer>({
    place,
    send,
    failure,
    empty,
    ...prompt
  }: Step<Answer>): Promise<Outcome<Answer> | undefined> {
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
