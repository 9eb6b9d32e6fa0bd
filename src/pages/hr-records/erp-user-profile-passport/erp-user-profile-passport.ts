import { Component, inject, input } from '@angular/core';
import { required } from '@angular/forms/signals';
import { ChangeRequest, changeRequestProviders } from '../../../shared/change-request/change-request';
import { changeRequestUi } from '../../../shared/change-request/change-request-ui';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireText } from '../../../shared/form/rules/require-text';

/** The form for asking HR to change the data of the user's passport. */
@Component({
  selector: 'page-erp-user-profile-passport',
  imports: [changeRequestUi],
  providers: [changeRequestProviders],
  template: `
    <app-change-request-form
      heading="Passaporte"
      question="Você confirma a alteração do Passaporte ?"
      asksBeforeValidation
      showsFieldsWhileUndecided
      receiptsHint="Comprovantes Válidos: Passaporte Oficial."
      [receipts]="form.files"
    >
      <ion-input
        [formField]="form.name"
        label="Nome no Passaporte"
        placeholder="Digite o nome que consta no passaporte..."
      />
      <ion-input
        [formField]="form.number"
        label="Número do Passaporte"
        placeholder="Digite o Número do Passaporte..."
      />
      <app-date-field
        [formField]="form.dateOfIssue"
        label="Data de Emissão"
        placeholder="Selecione a Data de Emissão..."
      />
      <app-date-field
        [formField]="form.dueDate"
        label="Data de Vencimento"
        placeholder="Selecione a Data de Vencimento..."
        lastDay="2060-12-31"
      />
    </app-change-request-form>
  `,
})
export class ErpUserProfilePassport {
  readonly id = input<number>();
  readonly statusString = input<string>();

  protected readonly form = inject(ChangeRequest).createForm(this, {
    path: '/erp/users/passaporte',
    // The form sends only the fields that are listed here, and HR needs the `id` of the passport's record.
    emptyValue: { id: 0, name: '', number: '', dateOfIssue: '', dueDate: '' },
    dayFields: ['dateOfIssue', 'dueDate'],
    receiptsField: 'receipts',
    rules: (fields) => {
      requireText(fields.name, {
        message: 'Preencha Nome que consta no passaporte',
        shortest: 3,
        longest: 20,
      });
      requireText(fields.number, { message: 'Preencha o Número do Passaporte', shortest: 3, longest: 20 });
      required(fields.dateOfIssue, { message: 'Preencha a Data de Emissão do Passaporte' });
      required(fields.dueDate, { message: 'Preencha a Data de Vencimento do Passaporte' });
      requireAtLeastOne(fields.files, 'É obrigatório ao menos um comprovante do Passaporte');
    },
    errorTexts: {
      waiting: 'Erro ao carregar dados do Passaporte',
      load: 'Erro ao carregar dados do Passaporte',
      save: 'Erro ao atualizar Passaporte',
    },
  });
}
