import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { Busy } from '../../services/overlays/busy';
import { Messages } from '../../services/overlays/messages';
import { isNotFoundError } from '../../services/server/server-errors';

interface WithdrawalOptions {
  question: string;
  withdrawalCall: Observable<unknown>;
  /** Loads the request with its current status. */
  statusCall: Observable<{ status?: string } | null>;
}

/** Withdraws requests that HR has not processed yet. */
@Service()
export class Withdrawal {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  /**
   * Withdraws the request if the user confirms. Returns true if the page must load the request again, because its
   * status has changed.
   */
  async confirmAndWithdrawRequest({
    question,
    withdrawalCall,
    statusCall,
  }: WithdrawalOptions): Promise<boolean> {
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
    // The request is withdrawn already. The response was lost, or the user has withdrawn the request on another device.
    if (reloaded.ok ? !status || status === 'CANCELLED' : isNotFoundError(reloaded.error)) return true;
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
