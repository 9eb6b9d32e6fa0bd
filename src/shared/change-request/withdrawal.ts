import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { Busy, isNotFound } from '../../services/busy';
import { Messages } from '../../services/messages';

interface WithdrawalOptions {
  question: string;
  /** The server call that withdraws the request. */
  withdrawalCall: Observable<unknown>;
  /** The server call that loads the request with its current status. */
  statusCall: Observable<{ status?: string } | null>;
}

/** Withdraws requests that HR has not processed yet. */
@Service()
export class Withdrawal {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  /**
   * Asks for confirmation and withdraws the request. Returns true if the displayed request is out of date, because it
   * has been withdrawn or HR has processed it.
   */
  async confirmAndWithdraw({ question, withdrawalCall, statusCall }: WithdrawalOptions): Promise<boolean> {
    const isConfirmed = await this.messages.presentQuestion(
      question,
      'Você tem certeza de que deseja excluir a solicitação?',
      'Excluir',
      'Cancelar',
    );
    if (!isConfirmed) return false;
    if ((await this.busy.run(withdrawalCall)).ok) return true;
    const reloaded = await this.busy.run(statusCall);
    const status = reloaded.ok ? reloaded.value?.status : undefined;
    // The withdrawal succeeded although its response was lost, or the user has withdrawn the request on another device.
    if (reloaded.ok ? !status || status === 'CANCELLED' : isNotFound(reloaded.error)) return true;
    const isProcessed = reloaded.ok && status !== 'REQUESTED';
    await this.messages.presentSimpleAlert(
      'Erro',
      isProcessed
        ? 'O RH respondeu a esta solicitação antes que ela fosse excluída.'
        : 'Ocorreu um erro ao excluir a solicitação. Tente novamente.',
    );
    return isProcessed;
  }
}
