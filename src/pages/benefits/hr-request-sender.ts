import { inject, Service } from '@angular/core';
import { Api } from '../../services/api';
import { Busy, isServerUnreachableError } from '../../services/busy';
import { Messages } from '../../services/messages';

interface HrRequest {
  header: string;
  question: string;
  /** The part of the API path after "/erp/request/", such as "cracha". */
  requestPath: string;
  body?: object;
  /** The error message if the request fails. */
  errorMessage: string;
}

/** Sends requests to HR that need only a confirmation by the user, not a form. */
@Service()
export class HrRequestSender {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  /**
   * Asks the user to confirm, then sends the request. Returns false if the user cancels or the server rejects the
   * request.
   */
  async confirmAndSendRequest({
    header,
    question,
    requestPath,
    body,
    errorMessage,
  }: HrRequest): Promise<boolean> {
    if (!(await this.messages.presentQuestion(header, question, 'Solicitar', 'Cancelar'))) return false;
    const outcome = await this.busy.run(this.api.send('POST', `/erp/request/${requestPath}/`, body));
    if (outcome.ok) void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
    else await this.messages.presentSimpleAlert('Atenção !', errorMessage);
    return outcome.ok || isServerUnreachableError(outcome.error);
  }
}
