import { Component, inject, input } from '@angular/core';
import { pattern, required } from '@angular/forms/signals';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { formatTextWithMask } from '../../../shared/form/mask';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireText } from '../../../shared/form/rules/require-text';
import { paises, tiposBairro, tiposRua } from './address-options';

const POSTAL_CODE_MASK = '*****-***';

/** The form for asking HR to change the user's address. */
@Component({
  selector: 'page-erp-user-profile-address',
  imports: [changeRequestUi],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="Endereço"
      questionHeader="Confirmação Endereço"
      question="Você confirma a alteração do Endereço ?"
      receiptsHint="Comprovantes Válidos: Qualquer Comprovante de Residência (Conta de Luz, Aguá, Telefone, Internet)."
      [receipts]="form.files"
    >
      <app-choice-field
        [formField]="form.tipoRua"
        label="Tipo rua"
        placeholder="Selecione o Tipo Rua..."
        [choices]="tiposRua"
      />
      <ion-input [formField]="form.rua" label="Rua" placeholder="Digite a Rua..." maxlength="140" />
      <ion-input [formField]="form.complemento" label="Complemento" placeholder="Digite o Complemento..." />
      <app-choice-field
        [formField]="form.tipoBairro"
        label="Tipo Bairro"
        placeholder="Selecione o Tipo do Bairro..."
        [choices]="tiposBairro"
      />
      <ion-input [formField]="form.bairro" label="Bairro" placeholder="Digite o Bairro..." />
      <ion-input
        [formField]="form.numero"
        label="Número"
        placeholder="Digite o Número..."
        maxlength="8"
        inputmode="numeric"
      />
      <ion-input
        [formField]="form.cep"
        label="Código Postal"
        placeholder="Digite o Código Postal..."
        [mask]="cepMask"
        onlyDigits
        inputmode="numeric"
      />
      <app-city-field [formField]="form.cidade" />
      <app-state-field [formField]="form.uf" label="Estado" placeholder="Escolha a Estado..." />
      <app-choice-field
        [formField]="form.pais"
        label="País"
        placeholder="Selecione o País..."
        [choices]="paises"
      />
    </app-change-request-form>
  `,
})
export class ErpUserProfileAddress {
  readonly id = input<number>();
  readonly statusString = input<string>();

  protected readonly cepMask = POSTAL_CODE_MASK;
  protected readonly tiposRua = tiposRua;
  protected readonly tiposBairro = tiposBairro;
  protected readonly paises = paises;
  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/endereco',
    emptyValue: {
      tipoRua: '',
      rua: '',
      complemento: '',
      tipoBairro: '',
      bairro: '',
      numero: '',
      cep: '',
      cidade: '',
      uf: '',
      pais: '',
    },
    digitFormats: { cep: (digits) => formatTextWithMask(POSTAL_CODE_MASK, digits) },
    rules: (fields) => {
      required(fields.tipoRua, { message: 'Preencha o Logradouro' });
      requireText(fields.rua, { message: 'Preencha a Rua', longest: 140 });
      required(fields.tipoBairro, { message: 'Preencha o Tipo do Bairro' });
      requireText(fields.bairro, { message: 'Preencha o Bairro', shortest: 3, longest: 20 });
      requireText(fields.numero, { message: 'Preencha o Número', longest: 8 });
      pattern(fields.numero, /^\d*$/, { message: 'Preencha o Número' });
      required(fields.cep, { message: 'Preencha um CEP válido' });
      pattern(fields.cep, /^\d{5}-\d{3}$/, { message: 'Preencha um CEP válido' });
      requireText(fields.cidade, { message: 'Preencha a Cidade', shortest: 3 });
      required(fields.uf, { message: 'Preencha o Estado' });
      required(fields.pais, { message: 'Preencha o País' });
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante de Residência');
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados do Endereço',
      load: 'Erro ao carregar Endereço',
      save: 'Erro ao atualizar Endereço',
    },
  });
}
