import { Component, inject, input } from '@angular/core';
import { pattern, required } from '@angular/forms/signals';
import { getToday } from '../../../records/day';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireText } from '../../../shared/form/rules/require-text';
import { requireDateNotInFuture } from '../require-date-not-in-future';

/** The form for asking HR to change the data of the user's voter registration. */
@Component({
  selector: 'page-erp-user-profile-electoral-title',
  imports: [changeRequestUi],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="Título Eleitoral"
      question="Você confirma a alteração do Titulo de Eleitor ?"
      receiptsHint="Comprovantes Válidos: Título de Eleitor."
      [receipts]="form.files"
    >
      <ion-input
        [formField]="form.numero"
        label="Número"
        placeholder="Digite o Número..."
        inputmode="numeric"
      />
      <ion-input [formField]="form.zona" label="Zona" placeholder="Digite a Zona..." />
      <ion-input [formField]="form.secaoEleitoral" label="Seção" placeholder="Digite a Seção..." />
      <app-date-field
        [formField]="form.dataEmissao"
        label="Data de Emissão"
        placeholder="Selecione a Data de Emissão..."
        [lastDay]="today"
      />
      <app-state-field [formField]="form.uf" label="Estado" placeholder="Escolha a Estado..." />
    </app-change-request-form>
  `,
})
export class ErpUserProfileElectoralTitle {
  readonly id = input<number>();
  readonly statusString = input<string>();

  protected readonly today = getToday();
  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/tituloEleitor',
    emptyValue: { numero: '', zona: '', secaoEleitoral: '', dataEmissao: '', uf: '' },
    dayFields: ['dataEmissao'],
    rules: (fields) => {
      requireText(fields.numero, { message: 'Preencha o Número do Título Eleitoral', longest: 14 });
      pattern(fields.numero, /^\d*$/, { message: 'Preencha o Número do Título Eleitoral' });
      requireText(fields.zona, { message: 'Preencha a Zona do Título Eleitoral', longest: 6 });
      requireText(fields.secaoEleitoral, { message: 'Preencha a Seção do Título Eleitoral', longest: 6 });
      requireDateNotInFuture(fields.dataEmissao, 'Preencha a Data de Emissão do Título Eleitoral');
      required(fields.uf, { message: 'Preencha o Estado do Título Eleitoral' });
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante do Título Eleitoral');
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados do Título Eleitoral',
      load: 'Erro ao carregar Título Eleitoral',
      save: 'Erro ao atualizar Título Eleitora',
    },
  });
}
