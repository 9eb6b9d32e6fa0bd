import { Component, computed, inject, input, model, output, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { form, FormField, FormRoot, maxLength, required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmark } from 'ionicons/icons';
import { removeNonDigits } from '../../../records/cpf';
import { getToday } from '../../../records/day';
import type { ForgotField } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { serverMessageOr } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { DateField } from '../../../shared/form/date/date-field';
import { errorsWhileTyping } from '../../../shared/form/errors-while-typing';
import { FieldDefaults } from '../../../shared/form/field-defaults';
import { MaskDirective } from '../../../shared/form/mask';
import { NextInputDirective } from '../../../shared/form/next-input';
import { showAllFieldErrors } from '../../../shared/form/saving/form-draft';
import { ui } from '../../../shared/ui';
import { type ForgotPasswordTO, PasswordRecovery } from '../password-recovery';

addIcons({ checkmark });

const WRONG_IDENTITY_DATA_TEXT = 'As informações inseridas são diferentes das cadastradas';

/** The step of password recovery in which users confirm their identity with data that the company has on file. */
@Component({
  selector: 'app-identity-step',
  imports: [
    ui,
    DateField,
    FieldDefaults,
    FormField,
    FormRoot,
    MaskDirective,
    NextInputDirective,
    TranslatePipe,
  ],
  providers: [errorsWhileTyping],
  templateUrl: './identity-step.html',
  styleUrl: '../dialog.scss',
})
export class IdentityStep {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  private readonly recovery = inject(PasswordRecovery);

  readonly record = model.required<ForgotPasswordTO>();
  readonly validCPF = input.required<boolean>();
  readonly userName = input.required<string>();
  readonly identityConfirmed = output();

  private readonly identityDataOnFile = rxResource({
    params: () => this.record().userId,
    stream: ({ params }) => this.recovery.checkWhichIdentityDataExists(params, 4),
  });
  protected readonly requestedIdentityFields = computed(() => {
    const presence = this.identityDataOnFile.hasValue() ? this.identityDataOnFile.value() : {};
    return (this.tenant.configuration()?.forgotFields ?? []).filter(
      (field) => presence[field] !== false && !(field === 'CPF' && this.validCPF()),
    );
  });

  protected readonly today = getToday();
  protected readonly form = form(signal({ birthday: '', cpf: '', rg: '', primeiroNomeMae: '' }), (fields) => {
    const ifAsked = (field: ForgotField) => ({ when: () => this.requestedIdentityFields().includes(field) });
    required(fields.birthday, {
      ...ifAsked('DATA_NASCIMENTO'),
      message: 'Preencha a data de nascimento',
    });
    required(fields.cpf, { ...ifAsked('CPF'), message: 'Preencha o CPF' });
    required(fields.rg, { ...ifAsked('RG'), message: 'Preencha o Número do RG' });
    required(fields.primeiroNomeMae, {
      ...ifAsked('PRIMEIRO_NOME_MAE'),
      message: 'Preencha o primeiro nome da sua Mãe',
    });
    maxLength(fields.rg, 15);
  });

  /** Sends the entered data to the server, which compares them with the data that the company has on file. */
  protected async confirmData(): Promise<void> {
    if (this.form().invalid()) {
      return showAllFieldErrors(this.form);
    }
    this.messages.closeOutdatedToast(WRONG_IDENTITY_DATA_TEXT);
    const { birthday, cpf, rg, primeiroNomeMae } = this.form().value();
    this.record.update((record) => ({
      ...record,
      rg: rg || undefined,
      primeiroNomeMae: primeiroNomeMae || undefined,
      birthday: birthday || undefined,
      cpf: this.validCPF() ? this.userName() : removeNonDigits(cpf) || undefined,
    }));
    const outcome = await this.busy.run(
      this.recovery.verifyUserData(this.record()),
      serverMessageOr('Houve um erro na requisição. Tente novamente'),
    );
    if (!outcome.ok) return;
    if (outcome.value) this.identityConfirmed.emit();
    else void this.messages.presentToast(WRONG_IDENTITY_DATA_TEXT, 'danger');
  }
}
