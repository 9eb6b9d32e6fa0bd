import { Component, inject, input } from '@angular/core';
import { pattern, required } from '@angular/forms/signals';
import { getToday } from '../../../records/day';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireText } from '../../../shared/form/rules/require-text';
import { requireDateNotInFuture } from '../require-date-not-in-future';

/** The form for asking HR to change the data of the user's identity card. */
@Component({
  selector: 'page-erp-user-profile-rg',
  imports: [changeRequestUi],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="RG"
      question="Você confirma a alteração do RG ?"
      asksBeforeValidation
      receiptsHint="Comprovantes Válidos: Carteira de Identidade."
      [receipts]="form.files"
    >
      <ion-input [formField]="form.numero" label="Número" placeholder="Número do RG (sem pontuação)..." />
      <app-date-field
        [formField]="form.dataEmissao"
        label="Data de Emissão"
        placeholder="Selecione a Data de Emissão..."
        [lastDay]="today"
      />
      <ion-input
        [formField]="form.orgaoEmissor"
        label="Orgão Emissor"
        placeholder="Digite o Orgão Emissor..."
      />
      <app-state-field [formField]="form.uf" />
    </app-change-request-form>
  `,
})
export class ErpUserProfileRg {
  readonly id = input<number>();
  readonly statusString = input<string>();

  protected readonly today = getToday();
  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/rg',
    emptyValue: { numero: '', dataEmissao: '', orgaoEmissor: '', uf: '' },
    dayFields: ['dataEmissao'],
    rules: (fields) => {
      requireText(fields.numero, { message: 'Preencha o Número do RG', longest: 15 });
      pattern(fields.numero, /^(\d{7,8}|\d{14,15})[xX]?$/, {
        message: 'Só pode conter números e o dígito verificador(X) ao final',
      });
      requireDateNotInFuture(fields.dataEmissao, 'Preencha a Data de Emissão do RG');
      requireText(fields.orgaoEmissor, { message: 'Preencha o Orgão Emissor do RG', longest: 15 });
      required(fields.uf, { message: 'Preencha o UF de emissão do RG' });
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante de RG.');
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados da RG',
      load: 'Erro ao carregar dados do RG',
      save: 'Erro ao atualizar RG',
    },
  });
}
