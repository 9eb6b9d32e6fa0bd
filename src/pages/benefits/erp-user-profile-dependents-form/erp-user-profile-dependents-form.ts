import { Component, inject, input } from '@angular/core';
import { hidden, maxLength, required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { fitnessOutline, medkitOutline, schoolOutline } from 'ionicons/icons';
import { formatCpf } from '../../../records/cpf';
import { getToday } from '../../../records/day';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { estadosCivis, listSexo } from '../../../shared/change-request/options';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireValidCpf } from '../../../shared/form/rules/require-cpf';
import { requireText } from '../../../shared/form/rules/require-text';
import { ToggleField } from '../../../shared/form/toggle-field';
import { HealthPlanNotice } from '../health-plan-notice';

addIcons({ fitnessOutline, medkitOutline, schoolOutline });

const partnerKinships = ['Cônjuge', 'Companheiro(a)'];
/**
 * Relatives who can join the employee's health and dental plans. Only for them, the form also asks for
 * the name of the relative's mother.
 */
const kinshipsEligibleForPlans = [...partnerKinships, 'Filho(a) Válido', 'Filho(a) Inválido'];
const listGrauParentesco = [
  'Filho(a) Válido',
  'Filho(a) Inválido',
  'Cônjuge',
  'Pai',
  'Mãe',
  'Sogro(a)',
  'Outros',
  'Avô(ó)',
  'Companheiro(a)',
  'Enteado(a)',
  'Excluído',
  'Ex-conjuge',
  'Irmã(o) Válido',
  'Irmã(o) Inválido',
  'Ex-companheiro(a)',
  'Ex-sogro(a)',
  'Neto(a)',
  'Ex-enteado(a)',
];

const DATE_IN_FUTURE_ERROR = { kind: 'max', message: 'Ela deve ser menor ou igual a data atual.' };

/** The form for asking HR to add a dependent, or to change a dependent's data. */
@Component({
  selector: 'page-erp-user-profile-dependents-form',
  imports: [changeRequestUi, HealthPlanNotice, ToggleField, TranslatePipe],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="Dependente"
      receiptsHint="Comprovantes Válidos: Carteira de Identidade, CPF, Certidão de nascimento, Certidão de Casamento."
      [receipts]="form.files"
    >
      <ion-input [formField]="form.nome" label="Nome" placeholder="Digite o Nome..." />
      <ion-input
        [formField]="form.cpf"
        label="CPF"
        placeholder="Digite o CPF..."
        mask="***.***.***-**"
        onlyDigits
        inputmode="numeric"
      />
      <app-choice-field
        [formField]="form.sexo"
        label="Sexo"
        placeholder="Selecione o Sexo..."
        [choices]="listSexo"
      />
      <app-choice-field
        [formField]="form.grauParentesco"
        label="Grau de Parentesco"
        placeholder="Selecione o Grau de Parentesco..."
        [choices]="listGrauParentesco"
      />
      @if (!form.dataCasamento().hidden()) {
        <app-date-field
          [formField]="form.dataCasamento"
          label="Data de Casamento"
          placeholder="Selecione a Data de Casamento..."
          startAt="1990-01-01"
          [lastDay]="today"
        />
      }
      <app-choice-field
        [formField]="form.estadoCivil"
        label="Estado Civil"
        placeholder="Selecione o Estado Civil..."
        [choices]="estadosCivis"
      />
      <app-date-field
        [formField]="form.dataNascimento"
        label="Data de Nascimento"
        placeholder="Selecione a Data de Nascimento..."
        startAt="1990-01-01"
        [lastDay]="today"
        clearText="Limpar"
      />
      @if (!form.nomeMae().hidden()) {
        <ion-input [formField]="form.nomeMae" label="Nome da Mãe" placeholder="Digite o nome da Mãe..." />
      }
      <ion-input
        [formField]="form.localNascimento"
        label="Local de Nascimento"
        placeholder="Digite o Local de Nascimento..."
      />
      <ion-input [formField]="form.cartorio" label="Cartório" placeholder="Digite o Cartório..." />
      <ion-input [formField]="form.registro" label="Registro" placeholder="Digite o Registro..." />
      <ion-input [formField]="form.livro" label="Livro" placeholder="Digite o Livro..." />
      <ion-input [formField]="form.folha" label="Folha" placeholder="Digite a Folha..." />
      <ion-input
        [formField]="form.numeroCartaoSus"
        label="Número Cartão SUS"
        placeholder="Digite o Número Cartão SUS..."
        inputmode="numeric"
      />
      <ng-container ngProjectAs="[slot=after]">
        <ion-list-header>{{ 'Nível Superior' | translate }}</ion-list-header>
        <ion-list class="card">
          <app-toggle-field [formField]="form.universitario" label="Universitário" icon="school-outline" />
        </ion-list>
        @if (!form.incluirPlanoSaude().hidden()) {
          <ion-list-header>{{ 'Adicionais' | translate }}</ion-list-header>
          <ion-list class="card">
            <app-toggle-field
              [formField]="form.incluirPlanoSaude"
              label="Incluir Plano de Saúde"
              icon="medkit-outline"
            />
            <app-health-plan-notice [isJoiningPlan]="form.incluirPlanoSaude().value()" />
            <app-toggle-field
              [formField]="form.incluirPlanoOdonto"
              label="Incluir Plano Odontológico"
              icon="fitness-outline"
            />
          </ion-list>
        }
      </ng-container>
    </app-change-request-form>
  `,
})
export class ErpUserProfileDependentsForm {
  readonly id = input<number>();
  readonly dependentId = input<number>();
  readonly statusString = input<string>();

  protected readonly listSexo = listSexo;
  protected readonly estadosCivis = estadosCivis;
  protected readonly listGrauParentesco = listGrauParentesco;
  protected readonly today = getToday();
  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/dependentes',
    getRecordId: () => this.dependentId(),
    emptyValue: {
      nome: '',
      cpf: '',
      sexo: '',
      grauParentesco: '',
      estadoCivil: '',
      universitario: false,
      dataNascimento: '',
      localNascimento: '',
      cartorio: '',
      registro: '',
      livro: '',
      folha: '',
      numeroCartaoSus: '',
      numero: '',
      dataCasamento: '',
      nomeMae: '',
      incluirPlanoSaude: false,
      incluirPlanoOdonto: false,
    },
    newRecordDefaults: { universitario: true },
    dayFields: ['dataNascimento', 'dataCasamento'],
    digitFormats: { cpf: formatCpf },
    hideFields: (fields) => {
      const isNotIn = (kinships: readonly string[], kinship: string) => !kinships.includes(kinship);
      hidden(fields.dataCasamento, ({ valueOf }) => isNotIn(partnerKinships, valueOf(fields.grauParentesco)));
      hidden(fields.nomeMae, ({ valueOf }) =>
        isNotIn(kinshipsEligibleForPlans, valueOf(fields.grauParentesco)),
      );
      for (const plan of [fields.incluirPlanoSaude, fields.incluirPlanoOdonto])
        hidden(
          plan,
          ({ valueOf }) =>
            !!this.dependentId() || isNotIn(kinshipsEligibleForPlans, valueOf(fields.grauParentesco)),
        );
    },
    rules: (fields) => {
      requireText(fields.nome, { message: 'Preencha o Nome', shortest: 3, longest: 100 });
      requireValidCpf(fields.cpf);
      required(fields.sexo, { message: 'Preencha o Sexo' });
      required(fields.grauParentesco, { message: 'Preencha o Grau de Parentesco' });
      required(fields.estadoCivil, { message: 'Preencha o Estado Civil' });
      required(fields.dataCasamento, { message: 'Preencha a Data de Casamento.' });
      for (const day of [fields.dataCasamento, fields.dataNascimento])
        validate(day, ({ value }) => (value() > getToday() ? DATE_IN_FUTURE_ERROR : undefined));
      requireText(fields.nomeMae, { message: 'Preencha o nome da Mãe', shortest: 3, longest: 100 });
      maxLength(fields.localNascimento, 32);
      maxLength(fields.cartorio, 40);
      maxLength(fields.registro, 10);
      maxLength(fields.livro, 8);
      maxLength(fields.folha, 5);
      maxLength(fields.numeroCartaoSus, 50);
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante.');
    },
    getExtraValues: ({ grauParentesco, incluirPlanoSaude, incluirPlanoOdonto }, dependent) => {
      const parentDependentId = this.dependentId();
      // Changing a dependent's data doesn't change their plans.
      if (parentDependentId)
        return {
          type: 'ALTERAR',
          parentDependentId,
          incluirPlanoSaude: dependent?.incluirPlanoSaude,
          incluirPlanoOdonto: dependent?.incluirPlanoOdonto,
        };
      // If the user turns on a health or dental plan and then selects a relative who can't join the plans, the switches
      // for the plans are hidden. A hidden switch counts as off.
      const isOffered = kinshipsEligibleForPlans.includes(grauParentesco);
      return {
        type: 'INCLUIR',
        parentDependentId: null,
        incluirPlanoSaude: isOffered && incluirPlanoSaude,
        incluirPlanoOdonto: isOffered && incluirPlanoOdonto,
      };
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados do Dependente',
      load: 'Erro ao carregar Dependente',
      save: 'Erro ao atualizar Dependentes',
    },
  });
}
