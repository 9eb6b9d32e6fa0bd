import { Component, inject, input } from '@angular/core';
import { pattern, required, validate } from '@angular/forms/signals';
import { getToday } from '../../../records/day';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireText } from '../../../shared/form/rules/require-text';
import { requireDateNotInFuture } from '../require-date-not-in-future';

/** The form for asking HR to change the data of the user's driving licence. */
@Component({
  selector: 'page-erp-user-profile-cnh',
  imports: [changeRequestUi],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="CNH"
      questionHeader="Confirmação CNH"
      question="Você confirma a alteração da CNH ?"
      receiptsHint="Comprovantes Válidos: Carteira Nacional De Habilitação."
      [receipts]="form.files"
    >
      <ion-input
        [formField]="form.numero"
        label="Número de Registro"
        placeholder="Digite o Número de Registro da CNH..."
        inputmode="numeric"
      />
      <app-date-field
        [formField]="form.dataPrimeiraCnh"
        label="Data da Primeira CNH"
        placeholder="Selecione a Data da Primeira CNH..."
        [lastDay]="today"
      />
      <ion-input [formField]="form.tipo" label="Categoria" placeholder="Digite a Categoria da CNH..." />
      <app-date-field
        [formField]="form.dataEmissao"
        label="Data de Emissão"
        placeholder="Selecione a Data de Emissão..."
        [lastDay]="today"
      />
      <app-date-field
        [formField]="form.dataValidade"
        label="Data de Vencimento"
        placeholder="Selecione a Data de Vencimento..."
        lastDay="2060-12-31"
      />
      <ion-input
        [formField]="form.orgaoEmissor"
        label="Orgão Emissor"
        placeholder="Digite o Orgão Emissor..."
      />
      <app-state-field [formField]="form.uf" />
      <app-city-field [formField]="form.cidade" />
    </app-change-request-form>
  `,
})
export class ErpUserProfileCnh {
  readonly id = input<number>();
  readonly statusString = input<string>();

  protected readonly today = getToday();
  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/cnh',
    emptyValue: {
      numero: '',
      tipo: '',
      dataPrimeiraCnh: '',
      dataEmissao: '',
      dataValidade: '',
      orgaoEmissor: '',
      uf: '',
      cidade: '',
    },
    dayFields: ['dataPrimeiraCnh', 'dataEmissao', 'dataValidade'],
    rules: (fields) => {
      requireText(fields.numero, { message: 'Preencha o Número de Registro da CNH', longest: 15 });
      pattern(fields.numero, /^\d*$/, { message: 'Preencha o Número de Registro da CNH' });
      requireText(fields.tipo, { message: 'Preencha a Categoria da CNH', longest: 5 });
      requireDateNotInFuture(fields.dataPrimeiraCnh, 'Preencha a Data da Primeira CNH');
      requireDateNotInFuture(fields.dataEmissao, 'Preencha a Data de Emissão da CNH');
      required(fields.dataValidade, { message: 'Preencha a Data de Vencimento da CNH' });
      validate(fields.dataValidade, ({ value, valueOf }) =>
        value() && (value() < getToday() || value() < valueOf(fields.dataEmissao))
          ? { kind: 'min', message: 'Ela deve ser maior que as datas de Emissão e data de hoje' }
          : undefined,
      );
      requireText(fields.orgaoEmissor, {
        message: 'Preencha o Orgão Emissor da CNH',
        shortest: 3,
        longest: 20,
      });
      required(fields.uf, { message: 'Preencha o UF de emissão da CNH' });
      requireText(fields.cidade, { message: 'Preencha a Cidade de emissão da CNH', shortest: 3 });
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante da CNH');
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados da CNH',
      load: 'Erro ao carregar dados da CNH',
      save: 'Erro ao atualizar CNH',
    },
  });
}
