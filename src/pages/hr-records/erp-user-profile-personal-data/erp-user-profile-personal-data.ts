import { Component, inject, input } from '@angular/core';
import { required } from '@angular/forms/signals';
import { formatCpf } from '../../../records/cpf';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { estadosCivis, listSexo } from '../../../shared/change-request/options';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireValidCpf } from '../../../shared/form/rules/require-cpf';
import { requireText } from '../../../shared/form/rules/require-text';

const listGrauInstrucao = [
  'Analfabeto',
  'Até o 5º ano incompleto do ensino fundamental',
  '5º ano completo do ensino fundamental',
  'Do 6º ao 9º ano do ensino fundamental',
  'Ensino fundamental completo',
  'Ensino médio incompleto',
  'Ensino médio completo',
  'Educação superior incompleto',
  'Educação superior completo',
  'Pós Grad. incompleto',
  'Pós Grad. completo',
  'Mestrado incompleto',
  'Mestrado completo',
  'Doutorado incompleto',
  'Doutorado completo',
  'Pós Dout.incompleto',
  'Pós Dout.completo',
];

/** The form for asking HR to change the user's name, tax number (CPF), marital status and education. */
@Component({
  selector: 'page-erp-user-profile-personal-data',
  imports: [changeRequestUi],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="Dados Pessoais"
      question="Você confirma a alteração dos Dados Pessoais ?"
      asksBeforeValidation
      receiptsHint="Comprovantes Válidos: Carteira de Identidade, CPF, Certidão de nascimento, Certidão de Casamento, Diploma."
      [receipts]="form.files"
    >
      <ion-input
        [formField]="form.primeiroNome"
        label="Primeiro Nome"
        placeholder="Digite o Primeiro Nome..."
      />
      <ion-input [formField]="form.meioNome" label="Nome do Meio" placeholder="Digite o Nome do Meio..." />
      <ion-input [formField]="form.ultimoNome" label="Último Nome" placeholder="Digite o Último Nome..." />
      <app-choice-field
        [formField]="form.sexo"
        label="Sexo"
        placeholder="Selecione o Sexo..."
        [choices]="listSexo"
      />
      <ion-input
        [formField]="form.cpf"
        label="CPF"
        placeholder="Digite o CPF..."
        mask="***.***.***-**"
        onlyDigits
        inputmode="numeric"
      />
      <app-choice-field
        [formField]="form.estadoCivil"
        label="Estado Civil"
        placeholder="Selecione o Estado Civil..."
        [choices]="estadosCivis"
      />
      <app-choice-field
        [formField]="form.grauInstrucao"
        label="Grau de Instrução"
        placeholder="Selecione o Grau de Instrução..."
        [choices]="listGrauInstrucao"
      />
    </app-change-request-form>
  `,
})
export class ErpUserProfilePersonalData {
  readonly id = input<number>();
  readonly statusString = input<string>();

  protected readonly listSexo = listSexo;
  protected readonly estadosCivis = estadosCivis;
  protected readonly listGrauInstrucao = listGrauInstrucao;
  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/dadosPessoais',
    emptyValue: {
      primeiroNome: '',
      meioNome: '',
      ultimoNome: '',
      cpf: '',
      sexo: '',
      estadoCivil: '',
      grauInstrucao: '',
    },
    digitFormats: { cpf: formatCpf },
    rules: (fields) => {
      requireText(fields.primeiroNome, { message: 'Preencha o Primeiro Nome', longest: 100 });
      requireText(fields.ultimoNome, { message: 'Preencha o Último Nome', shortest: 2, longest: 20 });
      required(fields.sexo, { message: 'Preencha o Sexo' });
      required(fields.cpf, { message: 'Preencha o CPF' });
      requireValidCpf(fields.cpf);
      required(fields.estadoCivil, { message: 'Preencha o Estado Civil' });
      required(fields.grauInstrucao, { message: 'Preencha o Grau de Instrução' });
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante.');
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados da Dados Pessoais',
      load: 'Erro ao carregar Dados Pessoais',
      save: 'Erro ao atualizar Dados Pessoais',
    },
  });
}
