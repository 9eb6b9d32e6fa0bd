import { inject, Service } from '@angular/core';
import { Network } from '../platform/network';
import { Messages } from '../services/messages';

/** Tells the user why code of the app could not be loaded: there is no network, or the server has a newer version. */
@Service()
export class MissingCode {
  private readonly messages = inject(Messages);
  private readonly network = inject(Network);
  private isExplaining = false;

  async explain(): Promise<void> {
    if (this.isExplaining) return;
    this.isExplaining = true;
    try {
      if (await this.network.hasNewerApp()) await this.offerUpdate();
      else await this.messages.presentToast('Erro de conexão. Cheque sua rede', 'danger');
    } catch (error) {
      console.error(error);
    } finally {
      this.isExplaining = false;
    }
  }

  private async offerUpdate(): Promise<void> {
    const message = 'Você deseja atualizar a versão do seu aplicativo para seguir.';
    if (await this.messages.presentQuestion('Atualização Disponível', message, 'Atualizar', 'Cancelar'))
      location.reload();
  }
}
