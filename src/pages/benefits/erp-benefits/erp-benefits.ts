import { Component, inject, viewChild } from '@angular/core';
import { addIcons } from 'ionicons';
import { basket, body, book, briefcase, bus, cash, heart, medkit, people, person } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Account } from '../../../services/account';
import { Choices } from '../../../services/overlays/choices';
import { OwnRequests } from '../../../shared/change-request/own-requests';
import type { ErpRequestItemTO } from '../../../shared/change-request/records';
import { HrRequestSender } from '../hr-request-sender';

addIcons({ basket, body, book, briefcase, bus, cash, heart, medkit, people, person });

const planQuestions = {
  planoSaude: {
    header: 'Solicitação de Plano de Saúde',
    question: 'Você deseja seguir com a solicitação do Benefício de Plano de Saúde ?',
  },
  planoOdonto: {
    header: 'Solicitação de Plano Odontológico',
    question: 'Você deseja seguir com a solicitação do Benefício de Plano Odontológico ?',
  },
};

const statesWithSchoolSupplies = ['PE', 'PB', 'CE', 'RN', 'PI', 'BA', 'MA'];
const statesWithSchoolFees = ['PE', 'PB'];

/** The user's requests to HR for benefits, with a button for a new request. */
@Component({
  selector: 'page-erp-benefits',
  imports: [OwnRequests],
  template: `
    <app-own-requests
      page="ErpBenefits"
      listType="USER_BENEFITS"
      emptyText="Para realizar solicitações de alteração de plano de saúde, plano odontológico, segunda via de crachá, declarações oficiais entre outras clique aqui ou no botão acima."
      (newRequestTapped)="chooseAndRequestBenefit()"
      (requestTapped)="openBenefitRequest($event)"
    />
  `,
})
export class ErpBenefits {
  private readonly account = inject(Account);
  private readonly requestSender = inject(HrRequestSender);
  private readonly choices = inject(Choices);
  private readonly navigation = inject(Navigation);
  private readonly requestList = viewChild.required(OwnRequests);

  protected async openBenefitRequest({ tipoString, id }: ErpRequestItemTO): Promise<void> {
    if (await this.navigation.openModal('ErpRequestsDetail', { tipoString, id }))
      this.requestList().reloadRequests();
  }

  protected async chooseAndRequestBenefit(): Promise<void> {
    const { gender = '', companyDepartmentTO } = this.account.loggedUser() ?? {};
    const state = companyDepartmentTO?.state ?? '';
    const offers = [
      {
        text: 'Auxílio Creche',
        icon: 'basket',
        value: () => this.openBenefitRequestForm('creche'),
        isOffered: ['F', 'Feminino'].includes(gender),
      },
      {
        text: 'Auxílio Material Escolar',
        icon: 'book',
        value: () => this.openBenefitRequestForm('materialEscolar'),
        isOffered: statesWithSchoolSupplies.includes(state),
      },
      {
        text: 'Auxílio Mensalidade Escolar',
        icon: 'cash',
        value: () => this.openBenefitRequestForm('mensalidadeEscolar'),
        isOffered: statesWithSchoolFees.includes(state),
      },
      { text: 'Auxílio Vale Transporte', icon: 'bus', value: () => this.requestTransportVoucher() },
      { text: 'Plano de Saúde', icon: 'body', value: () => this.requestHealthOrDentalPlan('planoSaude') },
      {
        text: 'Plano Odontológico',
        icon: 'medkit',
        value: () => this.requestHealthOrDentalPlan('planoOdonto'),
      },
      { text: 'Previdência Privada', icon: 'briefcase', value: () => this.requestPrivatePension() },
      { text: 'Seguro de Vida', icon: 'heart', value: () => this.openBenefitRequestForm('seguroVida') },
    ].filter(({ isOffered = true }) => isOffered);
    const startRequest = await this.choices.letUserChoose(offers, 'Solicitações');
    await startRequest?.();
  }

  private showBenefitRequestIfSent(isSent: unknown): void {
    if (isSent) this.requestList().showNewestRequest();
  }

  private async openBenefitRequestForm(requestType: string): Promise<void> {
    this.showBenefitRequestIfSent(await this.navigation.openModal('ErpRequestsFormPage', { requestType }));
  }

  private async requestTransportVoucher(): Promise<void> {
    const loggedUser = this.account.loggedUser();
    this.showBenefitRequestIfSent(
      await this.navigation.openModal('ErpBenefitsValeTransportePage', { loggedUser }),
    );
  }

  private async requestHealthOrDentalPlan(planType: keyof typeof planQuestions): Promise<void> {
    const isForDependent = await this.choices.letUserChoose(
      [
        { text: 'Para mim', icon: 'person', value: false },
        { text: 'Um de meus dependentes', icon: 'people', value: true },
      ],
      'Você deseja realizar a solicitação deste benefício para você ou para um de seus dependentes ?',
    );
    if (isForDependent) return this.openBenefitRequestForm(`${planType}/dependente`);
    if (isForDependent === undefined) return;
    const errorMessage =
      'Não foi possível realizar esta Solicitação. Verifique se você já possui uma solicitação deste tipo em tramitação.';
    this.showBenefitRequestIfSent(
      await this.requestSender.confirmAndSendRequest({
        ...planQuestions[planType],
        requestPath: planType,
        listType: 'USER_BENEFITS',
        errorMessage,
      }),
    );
  }

  private async requestPrivatePension(): Promise<void> {
    this.showBenefitRequestIfSent(
      await this.requestSender.confirmAndSendRequest({
        header: 'Solicitação de Previdência Privada',
        question: 'Você deseja seguir com a solicitação da Previdência Privada?',
        requestPath: 'previdenciaPrivada',
        listType: 'USER_BENEFITS',
        errorMessage:
          'Não foi possível realizar esta Solicitação. Verifique se você já possui uma solicitação de previdência em tramitação.',
      }),
    );
  }
}
