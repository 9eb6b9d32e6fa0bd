import { Component, computed, inject, model, output, signal } from '@angular/core';
import { form, FormField, FormRoot } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmark } from 'ionicons/icons';
import { removeNonDigits } from '../../../records/cpf';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { serverMessageOr } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { FieldDefaults } from '../../../shared/form/field-defaults';
import { ui } from '../../../shared/ui';
import { type ForgotPasswordTO, PasswordRecovery } from '../password-recovery';

addIcons({ checkmark });

const UPDATE_PHONE_FAILED_TEXT = 'Erro ao atualizar celular. Tente novamente';

/** The step of password recovery in which the user enters the phone number that receives the code. */
@Component({
  selector: 'app-phone-step',
  imports: [ui, FieldDefaults, FormField, FormRoot, TranslatePipe],
  template: `
    <form [formRoot]="phoneNumberField" (submit)="updateCellPhone()">
      <h2>{{ 'Atenção' | translate }}</h2>
      <p>
        @if (hasUserConfirmedIdentity()) {
          {{ 'Seus dados foram confirmados com sucesso' | translate }}.
        }
        {{ 'É necessário agora atualizar seu celular para receber o' | translate }}
        <b>{{ 'Código de Verificação' | translate }}</b>
        {{ 'via SMS' | translate }}.
      </p>
      <ion-input
        [formField]="phoneNumberField"
        placeholder="+*** (**) * ****-****"
        type="tel"
        autocomplete="tel"
        [label]="('Telefone Celular' | translate) + ' ' + ('(com DDI e DDD)' | translate)"
      />
      <ion-button type="submit" expand="block" [disabled]="!typedPhoneNumber()">
        <ion-icon slot="start" name="checkmark" />
        {{ 'Atualizar Celular' | translate }}
      </ion-button>
    </form>
  `,
  styleUrl: '../dialog.scss',
})
export class PhoneStep {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  private readonly recovery = inject(PasswordRecovery);

  readonly record = model.required<ForgotPasswordTO>();
  readonly phoneNumberUpdated = output();

  protected readonly hasUserConfirmedIdentity = computed(
    () => this.tenant.configuration()?.forgotFieldsString,
  );
  protected readonly typedPhoneNumber = signal('');
  protected readonly phoneNumberField = form(this.typedPhoneNumber);

  protected async updateCellPhone(): Promise<void> {
    if (!this.typedPhoneNumber()) return;
    this.record.update((record) => ({ ...record, mobilePhone: removeNonDigits(this.typedPhoneNumber()) }));
    const outcome = await this.busy.run(
      this.recovery.updateCellPhone(this.record()),
      serverMessageOr(UPDATE_PHONE_FAILED_TEXT),
    );
    if (!outcome.ok) return;
    const hiddenMobilePhone = outcome.value?.hiddenMobilePhone;
    if (!hiddenMobilePhone) return void this.messages.presentToast(UPDATE_PHONE_FAILED_TEXT, 'danger');
    this.record.update((record) => ({ ...record, hiddenMobilePhone }));
    this.phoneNumberUpdated.emit();
  }
}
