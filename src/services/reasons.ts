import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { Drafts } from './drafts';
import { Busy, type FailureText, type Outcome } from './overlays/busy';
import { Messages, type Prompt } from './overlays/messages';

interface ReasonOptions<Result> extends Prompt {
  /** Names the request that the text belongs to. An unsent text is only restored for the same key. */
  draftKey: string;
  send: (text: string) => Observable<Result>;
  failure: FailureText;
  /** The error message if the user confirms an empty text. The empty text is then not sent. */
  emptyTextError?: string;
}

/**
 * Asks the user for a text, such as the reason for a refusal, and sends it. If sending fails, or if the session ends or
 * another page opens first, the text is restored at the next attempt.
 */
@Service()
export class Reasons {
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);

  /** Returns undefined if the user cancels. */
  async askForReasonAndSend<Result>({
    draftKey,
    send,
    failure,
    emptyTextError,
    ...prompt
  }: ReasonOptions<Result>): Promise<Outcome<Result> | undefined> {
    await this.drafts.restored;
    const value = this.drafts.readDraft(draftKey) || prompt.value;
    const storeDraft = (typed: string) => this.drafts.writeDraft(draftKey, typed);
    const text = await this.messages.presentPrompt({ ...prompt, value, storeDraft });
    if (text === undefined) return undefined;
    storeDraft(text);
    if (!text && emptyTextError) {
      void this.messages.presentToast(emptyTextError, 'danger');
      return undefined;
    }
    const outcome = await this.busy.run(send(text), failure);
    if (outcome.ok) storeDraft('');
    return outcome;
  }
}
