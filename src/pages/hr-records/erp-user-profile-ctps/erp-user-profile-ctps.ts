import { Component, inject, input } from '@angular/core';
import { pattern, required } from '@angular/forms/signals';
import { getToday } from '../../../records/day';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireText } from '../../../shared/form/rules/require-text';
import { requireDateNotInFuture } from '../require-date-not-in-future';

/** The form for asking HR to change the data of the user's work card. */
@Component({
  selector: 'page-erp-user-profile-ctps',
  imports: [changeRequestUi],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="CTPS"
      questionHeader="Confirmação CTPS"
      question="Você confirma a alteração da CTPS ?"
      receiptsHint="Comprovantes Válidos: Carteira de Trabalho e Previdência Social."
      [receipts]="form.files"
    >
      <ion-input
        [formField]="form.numero"
        label="Número"
        placeholder="Digite o Número da CTPS..."
        inputmode="numeric"
      />
      <ion-input [formField]="form.serie" label="Série" placeholder="Digite a Série da CTPS..." />
      <app-date-field
        [formField]="form.dataEmissao"
        label="Data de Emissão"
        placeholder="Selecione a Data de Emissão..."
        [lastDay]="today"
      />
      <app-state-field [formField]="form.uf" />
      <app-city-field [formField]="form.cidade" />
    </app-change-request-form>
  `,
})
export class ErpUserProfileCtps {
  readonly id = input<number>();
  readonly statusString = input<string>();

  protected readonly today = getToday();
  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/ctps',
    emptyValue: { numero: '', serie: '', dataEmissao: '', uf: '', cidade: '' },
    dayFields: ['dataEmissao'],
    rules: (fields) => {
      requireText(fields.numero, { message: 'Preencha o Número da CTPS', longest: 10 });
      pattern(fields.numero, /^\d*$/, { message: 'Preencha o Número da CTPS' });
      requireText(fields.serie, { message: 'Preencha a Série da CTPS', longest: 5 });
      requireDateNotInFuture(fields.dataEmissao, 'Preencha a Data de Emissão da CTPS.');
      required(fields.uf, { message: 'Preencha o UF de emissão da CTPS' });
      requireText(fields.cidade, { message: 'Preencha a Cidade de emissão da CTPS', shortest: 3 });
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante da CTPS');
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados da CTPS',
      load: 'Erro ao carregar dados da CTPS',
      save: 'Erro ao atualizar CTPS',
    },
  });
}
