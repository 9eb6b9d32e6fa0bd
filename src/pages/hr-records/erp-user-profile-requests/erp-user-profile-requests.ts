import { Component, inject, viewChild } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import { Choices } from '../../../services/overlays/choices';
import { OwnRequests } from '../../../shared/change-request/own-requests';
import { changeRequestStatuses, type ErpRequestItemTO } from '../../../shared/change-request/records';

/**
 * The forms for changing personal data, in the order of the menu. `type` is the server's name for the type of request.
 */
const changeForms = [
  { text: 'Dados Pessoais', type: 'Dados Pessoais', page: 'ErpUserProfilePersonalData' },
  { text: 'RG', type: 'RG', page: 'ErpUserProfileRg' },
  { text: 'Endereço', type: 'Endereço', page: 'ErpUserProfileAddress' },
  { text: 'CNH', type: 'CNH', page: 'ErpUserProfileCnh' },
  { text: 'CTPS', type: 'CTPS', page: 'ErpUserProfileCtps' },
  { text: 'Título Eleitoral', type: 'Titulo de Eleitor', page: 'ErpUserProfileElectoralTitle' },
  { text: 'Dependentes', type: 'Dependentes', page: 'ErpUserProfileDependentsForm' },
] as const;

/** The user's requests to HR for changes of personal data, with a button for a new request. */
@Component({
  selector: 'page-erp-user-profile-requests',
  imports: [OwnRequests],
  template: `
    <app-own-requests
      page="ErpUserProfileRequests"
      listType="USER_PROFILE"
      [statusTable]="statuses"
      emptyText="Você não realizou solicitações. Para realizar solicitações de alteração de dados pessoais, dependentes, RG, endereço, CNH, CTPS entre outras clique aqui ou no botão acima."
      (newRequestTapped)="startNewChangeRequest()"
      (requestTapped)="openChangeRequest($event)"
    />
  `,
})
export class ErpUserProfileRequests {
  private readonly choices = inject(Choices);
  private readonly navigation = inject(Navigation);
  private readonly requestList = viewChild.required(OwnRequests);

  protected readonly statuses = changeRequestStatuses;

  protected async startNewChangeRequest(): Promise<void> {
    const page = await this.choices.letUserChoose(
      changeForms.map(({ text, page }) => ({ text, value: page })),
      'Solicitações',
    );
    if (page === 'ErpUserProfileDependentsForm') await this.navigation.push('ErpUserProfileDependents');
    else if (page && (await this.navigation.openModal(page))) this.requestList().showNewestRequest();
  }

  protected async openChangeRequest({ id, tipoString, statusString }: ErpRequestItemTO): Promise<void> {
    const form = changeForms.find(({ type }) => type === tipoString);
    const request = { id, dependentId: id, statusString };
    if (form && (await this.navigation.openModal(form.page, request))) this.requestList().reloadRequests();
  }
}
