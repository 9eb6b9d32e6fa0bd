import { inject, Service } from '@angular/core';
import { Network } from '../platform/network';
import { Messages } from '../services/overlays/messages';

/** Tells the user why code of the app could not be loaded: there is no network, or the server has a newer version. */
@Service()
export class MissingCodeMessage {
  private readonly messages = inject(Messages);
  private readonly network = inject(Network);
  private isMessageDisplayed = false;
  /** While no page is open, the app updates itself without asking, because the user can't lose anything. */
  isAppStarting = true;

  async offerUpdateOrShowError(): Promise<void> {
    if (this.isMessageDisplayed) return;
    this.isMessageDisplayed = true;
    try {
      if (!(await this.network.hasServerNewerAppVersion()))
        await this.messages.presentToast('Erro de conexão. Cheque sua rede', 'danger');
      else if (this.isAppStarting) location.reload();
      else await this.offerAppUpdate();
    } catch (error) {
      console.error(error);
    } finally {
      this.isMessageDisplayed = false;
    }
  }

  private async offerAppUpdate(): Promise<void> {
    const message = 'Você deseja atualizar a versão do seu aplicativo para seguir.';
    if (await this.messages.presentQuestion('Atualização Disponível', message, 'Atualizar', 'Cancelar'))
      location.reload();
  }
}
