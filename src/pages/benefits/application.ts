import { inject, Service } from '@angular/core';
import { Api } from '../../services/api';
import { Busy, isUnreachable } from '../../services/busy';
import { Messages } from '../../services/messages';

interface Wanted {
  header: string;
  question: string;
  /** Where HR takes it, below "/erp/request/". */
  kind: string;
  body?: object;
  /** Said when HR does not take it. */
  refusal: string;
}

/** What people ask HR for with a yes, and no form. */
@Service()
export class Application {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);

  /** Whether HR has it, or may have it: its answer can get lost. */
  async send({ header, question, kind, body, refusal }: Wanted): Promise<boolean> {
    if (!(await this.messages.presentQuestion(header, question, 'Solicitar', 'Cancelar'))) return false;
    const answer = await this.busy.run(this.api.send('POST', `/erp/request/${kind}/`, body));
    if (answer.ok) void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
    else await this.messages.presentSimpleAlert('Atenção !', refusal);
    return answer.ok || isUnreachable(answer.error);
  }
}
