import { inject, Service } from '@angular/core';
import { Api } from '../../services/api';
import { Busy, isUnreachable } from '../../services/busy';
import { Messages } from '../../services/messages';

interface HrRequest {
  header: string;
  question: string;
  /** The API path of this kind of request, after "/erp/request/". */
  requestPath: string;
  body?: object;
  /** The error message if the request fails. */
  errorMessage: string;
}

/** Sends requests to HR that need only a confirmation, not a form. */
@Service()
export class HrRequestSender {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  /** Returns true if HR has received the request, or may have received it because the response was lost. */
  async confirmAndSend({ header, question, requestPath, body, errorMessage }: HrRequest): Promise<boolean> {
    if (!(await this.messages.presentQuestion(header, question, 'Solicitar', 'Cancelar'))) return false;
    const outcome = await this.busy.run(this.api.send('POST', `/erp/request/${requestPath}/`, body));
    if (outcome.ok) void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
    else await this.messages.presentSimpleAlert('Atenção !', errorMessage);
    return outcome.ok || isUnreachable(outcome.error);
  }
}
