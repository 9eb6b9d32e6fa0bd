import { inject, Service } from '@angular/core';
import { catchError, of, switchMap } from 'rxjs';
import { Busy } from '../../services/overlays/busy';
import { Messages } from '../../services/overlays/messages';
import { Api } from '../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../services/server/request-retries';
import { isServerUnreachableError } from '../../services/server/server-errors';
import type { ErpRequestItemTO } from '../../shared/change-request/records';
import { type ErpListType, RequestLists } from '../../shared/change-request/request-lists';
import { requestPaths } from './records';

interface HrRequest {
  header: string;
  question: string;
  /** The part of the API path after "/erp/request/", such as "cracha". */
  requestPath: string;
  /** The server's list that will contain the request. */
  listType: ErpListType;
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
  private readonly requestLists = inject(RequestLists);

  /**
   * Asks the user to confirm, then sends the request. Returns false if the user cancels or the server rejects the
   * request.
   */
  async confirmAndSendRequest({ header, question, errorMessage, ...request }: HrRequest): Promise<boolean> {
    if (!(await this.messages.presentQuestion(header, question, 'Solicitar', 'Cancelar'))) return false;
    const outcome = await this.busy.run(this.sendRequest(request));
    if (outcome.ok) void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
    else await this.messages.presentSimpleAlert('Atenção !', errorMessage);
    return outcome.ok || isServerUnreachableError(outcome.error);
  }

  /**
   * If the response is lost, a request that was not in the list before counts as the sent one. Without the list, a lost
   * response counts as an error.
   */
  private sendRequest({ requestPath, listType, body }: Pick<HrRequest, 'requestPath' | 'listType' | 'body'>) {
    const sentRequests = this.requestLists.loadByType(listType, (kind) => requestPaths[kind] === requestPath);
    return sentRequests.pipe(
      catchError(() => of(undefined)),
      switchMap((earlier) => {
        const isNew = ({ id }: ErpRequestItemTO) => earlier?.every((request) => request.id !== id);
        return this.api
          .send('POST', `/erp/request/${requestPath}/`, body)
          .pipe(ignoreErrorIfRequestSucceeded(sentRequests, (requests) => requests.some(isNew)));
      }),
    );
  }
}
