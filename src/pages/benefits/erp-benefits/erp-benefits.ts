import { Component, inject, viewChild } from '@angular/core';
import { addIcons } from 'ionicons';
import { basket, body, book, briefcase, bus, cash, heart, medkit, people, person } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Account } from '../../../services/account';
import { Choices } from '../../../services/choices';
import { OwnRequests } from '../../../shared/change-request/own-requests';
import type { ErpRequestItemTO } from '../../../shared/change-request/records';
import { Application } from '../application';

addIcons({ basket, body, book, briefcase, bus, cash, heart, medkit, people, person });

const plans = {
  planoSaude: {
    header: 'Solicitação de Plano de Saúde',
    question: 'Você deseja seguir com a solicitação do Benefício de Plano de Saúde ?',
  },
  planoOdonto: {
    header: 'Solicitação de Plano Odontológico',
    question: 'Você deseja seguir com a solicitação do Benefício de Plano Odontológico ?',
  },
};

const withMaterials = ['PE', 'PB', 'CE', 'RN', 'PI', 'BA', 'MA'];
const withFees = ['PE', 'PB'];

/** The benefits that the user has requested from HR. New requests start here. */
@Component({
  selector: 'page-erp-benefits',
  imports: [OwnRequests],
  template: `
    <app-own-requests
      page="ErpBenefits"
      listType="USER_BENEFITS"
      hint="Para realizar solicitações de alteração de plano de saúde, plano odontológico, segunda via de crachá, declarações oficiais entre outras clique aqui ou no botão acima."
      (wanted)="choose()"
      (opened)="show($event)"
    />
  `,
})
export class ErpBenefits {
  private readonly account = inject(Account);
  private readonly application = inject(Application);
  private readonly choices = inject(Choices);
  private readonly navigation = inject(Navigation);
  private readonly requests = viewChild.required(OwnRequests);

  protected async show({ tipoString, id }: ErpRequestItemTO): Promise<void> {
    if (await this.navigation.openModal('ErpRequestsDetail', { tipoString, id })) this.requests().reload();
  }

  protected async choose(): Promise<void> {
    const { gender = '', companyDepartmentTO } = this.account.loggedUser() ?? {};
    const state = companyDepartmentTO?.state ?? '';
    const offers = [
      {
        text: 'Auxílio Creche',
        icon: 'basket',
        value: () => this.fillIn('creche'),
        isOffered: ['F', 'Feminino'].includes(gender),
      },
      {
        text: 'Auxílio Material Escolar',
        icon: 'book',
        value: () => this.fillIn('materialEscolar'),
        isOffered: withMaterials.includes(state),
      },
      {
        text: 'Auxílio Mensalidade Escolar',
        icon: 'cash',
        value: () => this.fillIn('mensalidadeEscolar'),
        isOffered: withFees.includes(state),
      },
      { text: 'Auxílio Vale Transporte', icon: 'bus', value: () => this.askForVoucher() },
      { text: 'Plano de Saúde', icon: 'body', value: () => this.askForPlan('planoSaude') },
      { text: 'Plano Odontológico', icon: 'medkit', value: () => this.askForPlan('planoOdonto') },
      { text: 'Previdência Privada', icon: 'briefcase', value: () => this.askForPension() },
      { text: 'Seguro de Vida', icon: 'heart', value: () => this.fillIn('seguroVida') },
    ].filter(({ isOffered = true }) => isOffered);
    const startRequest = await this.choices.choose(offers, 'Solicitações');
    await startRequest?.();
  }

  private showIf(isSent: unknown): void {
    if (isSent) this.requests().showNewest();
  }

  private async fillIn(requestType: string): Promise<void> {
    this.showIf(await this.navigation.openModal('ErpRequestsFormPage', { requestType }));
  }

  private async askForVoucher(): Promise<void> {
    const loggedUser = this.account.loggedUser();
    this.showIf(await this.navigation.openModal('ErpBenefitsValeTransportePage', { loggedUser }));
  }

  private async askForPlan(kind: keyof typeof plans): Promise<void> {
    const isForDependent = await this.choices.choose(
      [
        { text: 'Para mim', icon: 'person', value: false },
        { text: 'Um de meus dependentes', icon: 'people', value: true },
      ],
      'Você deseja realizar a solicitação deste benefício para você ou para um de seus dependentes ?',
    );
    if (isForDependent) return this.fillIn(`${kind}/dependente`);
    if (isForDependent === undefined) return;
    const refusal =
      'Não foi possível realizar esta Solicitação. Verifique se você já possui uma solicitação deste tipo em tramitação.';
    this.showIf(await this.application.send({ ...plans[kind], kind, refusal }));
  }

  private async askForPension(): Promise<void> {
    this.showIf(
      await this.application.send({
        header: 'Solicitação de Previdência Privada',
        question: 'Você deseja seguir com a solicitação da Previdência Privada?',
        kind: 'previdenciaPrivada',
        refusal:
          'Não foi possível realizar esta Solicitação. Verifique se você já possui uma solicitação de previdência em tramitação.',
      }),
    );
  }
}
