import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { Busy, isNotFound } from '../../services/busy';
import { Messages } from '../../services/messages';

interface Withdrawn {
  question: string;
  /** The call that takes the request back. */
  send: Observable<unknown>;
  /** How it stands with HR by now. */
  look: Observable<{ status?: string } | null>;
}

/** Takes back what HR has not answered yet. */
@Service()
export class Withdrawal {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  /** Whether the request is no longer what the user has seen. */
  async ask({ question, send, look }: Withdrawn): Promise<boolean> {
    const isMeant = await this.messages.presentQuestion(
      question,
      'Você tem certeza de que deseja excluir a solicitação?',
      'Excluir',
      'Cancelar',
    );
    if (!isMeant) return false;
    if ((await this.busy.run(send)).ok) return true;
    const now = await this.busy.run(look);
    const status = now.ok ? now.value?.status : undefined;
    // Only the answer to the withdrawal got lost, or it was made elsewhere.
    if (now.ok ? !status || status === 'CANCELLED' : isNotFound(now.error)) return true;
    const isAnswered = now.ok && status !== 'REQUESTED';
    await this.messages.presentSimpleAlert(
      'Erro',
      isAnswered
        ? 'O RH respondeu a esta solicitação antes que ela fosse excluída.'
        : 'Ocorreu um erro ao excluir a solicitação. Tente novamente.',
    );
    return isAnswered;
  }
}
