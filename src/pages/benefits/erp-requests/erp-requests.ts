import { HttpErrorResponse } from '@angular/common/http';
import { Component, inject, viewChild } from '@angular/core';
import { addIcons } from 'ionicons';
import { airplane, basket, briefcase, card, logoUsd, person, school } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import { PLATFORM } from '../../../platform/platform';
import { Busy } from '../../../services/overlays/busy';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { PrintService } from '../../../services/print';
import { Api } from '../../../services/server/api';
import { OwnRequests } from '../../../shared/change-request/own-requests';
import type { ErpRequestItemTO } from '../../../shared/change-request/records';
import { HrRequestSender } from '../hr-request-sender';

addIcons({ airplane, basket, briefcase, card, logoUsd, person, school });

const documentChoices = [
  { text: 'Crachá', icon: 'card', value: 'badge' },
  { text: 'Declaração Caixa Econômica', icon: 'briefcase', value: 'cef/file/image/' },
  { text: 'Declaração Estágio', icon: 'school', value: 'estagio/file/image/' },
  { text: 'Declaração Viagem', icon: 'airplane', value: 'viagem/file/image/' },
  { text: 'Declaração Funcionário', icon: 'person', value: 'employee' },
];

/** Returns the server's error message. The request expects an image, so the error's JSON is also received as a Blob. */
async function readServerErrorMessage(error: unknown): Promise<string | undefined> {
  if (!(error instanceof HttpErrorResponse) || !(error.error instanceof Blob)) return undefined;
  try {
    const { message } = JSON.parse(await error.error.text()) as { message?: unknown };
    return typeof message === 'string' ? message : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Lists the badges that the user has requested from HR. On this page, users can also download documents such as a proof
 * of employment.
 */
@Component({
  selector: 'page-erp-requests',
  imports: [OwnRequests],
  template: `
    <app-own-requests
      page="ErpRequests"
      listType="USER_REQUESTS"
      emptyText="Para realizar solicitações de alteração de plano de saúde, plano odontológico, segunda via de crachá, declarações oficiais entre outras clique aqui ou no botão acima."
      (newRequestTapped)="chooseAndRequestDocument()"
      (requestTapped)="openHrRequest($event)"
    />
  `,
})
export class ErpRequests {
  private readonly api = inject(Api);
  private readonly requestSender = inject(HrRequestSender);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly isDesktop = inject(PLATFORM) === 'core';
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly photoViewer = inject(PhotoViewer);
  private readonly printer = inject(PrintService);
  private readonly requestList = viewChild.required(OwnRequests);

  protected async openHrRequest({ tipoString, id }: ErpRequestItemTO): Promise<void> {
    if (await this.navigation.openModal('ErpRequestsDetail', { tipoString, id }))
      this.requestList().reloadRequests();
  }

  protected async chooseAndRequestDocument(): Promise<void> {
    const choice = await this.choices.letUserChoose(documentChoices, 'Solicitações');
    if (choice === 'badge') return this.requestEmployeeBadge();
    const documentPath = choice === 'employee' ? await this.letUserChooseEmploymentDeclaration() : choice;
    if (documentPath) await this.loadAndShowHrDocument(documentPath);
  }

  private letUserChooseEmploymentDeclaration(): Promise<string | undefined> {
    return this.choices.letUserChoose(
      [
        {
          text: 'Com salário discriminado',
          icon: 'logo-usd',
          value: 'employee/file/image?withSalario=true',
        },
        { text: 'Sem salário discriminado', icon: 'person', value: 'employee/file/image?withSalario=false' },
      ],
      'Declaração Funcionário',
    );
  }

  private async requestEmployeeBadge(): Promise<void> {
    const kitCracha = await this.choices.letUserChoose(
      [
        { text: 'Apenas o Crachá', icon: 'card', value: false },
        { text: 'Kit Crachá', icon: 'basket', value: true },
      ],
      'Crachá',
    );
    if (kitCracha === undefined) return;
    const isSent = await this.requestSender.confirmAndSendRequest({
      header: 'Solicitação de Crachá',
      question: kitCracha
        ? 'Você terá um desconto no valor de RS15,00 em seu salário. Você deseja seguir com esta solicitação?'
        : 'Você terá um desconto no valor de RS10,00 em seu salário. Você deseja seguir com esta solicitação?',
      requestPath: 'cracha',
      listType: 'USER_REQUESTS',
      body: { kitCracha },
      errorMessage:
        'Não foi possível realizar esta Solicitação. Verifique se você já possui uma solicitação de crachá em tramitação.',
    });
    if (isSent) this.requestList().showNewestRequest();
  }

  /** Shows a document from HR: in the print dialog on desktop, in the photo viewer on phones. */
  private async loadAndShowHrDocument(documentPath: string): Promise<void> {
    const outcome = await this.busy.run(this.api.getBlob(`/erp/users/docs/${documentPath}`));
    if (!outcome.ok) {
      const reason = await readServerErrorMessage(outcome.error);
      return reason
        ? this.messages.presentSimpleAlert('Ocorreu um Erro', reason)
        : this.messages.presentSimpleAlert(
            'Erro ao gerar declaração',
            'Verifique se você possui as informações necessárias para gerar a declaração e tente novamente.',
          );
    }
    const content = new Blob([outcome.value], { type: 'image/jpeg' });
    // If the browser blocks the print window, the photo viewer opens instead.
    if (this.isDesktop && this.printer.printToBrowser(content)) return;
    const address = URL.createObjectURL(content);
    await this.photoViewer.show({ address, content, title: this.messages.translate('Declaração') });
    URL.revokeObjectURL(address);
  }
}
