import { Component, computed, inject, model, output, signal } from '@angular/core';
import { form, FormField, FormRoot } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmark } from 'ionicons/icons';
import { Busy, serverMessageOr } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { Tenant } from '../../../services/tenant';
import { FieldLook } from '../../../shared/form/field-look';
import { MaskDirective } from '../../../shared/form/mask';
import { ui } from '../../../shared/ui';
import { digits, type ForgotPasswordTO, Recovery } from '../recovery';

addIcons({ checkmark });

const FAILURE = 'Erro ao atualizar celular. Tente novamente';

/** The step of password recovery in which the user enters the phone number that receives the code. */
@Component({
  selector: 'app-phone-step',
  imports: [ui, FieldLook, FormField, FormRoot, MaskDirective, TranslatePipe],
  template: `
    <form [formRoot]="field" (submit)="updateCellPhone()">
      <h2>{{ 'Atenção' | translate }}</h2>
      <p>
        @if (isIdentityAsked()) {
          {{ 'Seus dados foram confirmados com sucesso' | translate }}.
        }
        {{ 'É necessário agora atualizar seu celular para receber o' | translate }}
        <b>{{ 'Código de Verificação' | translate }}</b>
        {{ 'via SMS' | translate }}.
      </p>
      <ion-input
        [formField]="field"
        mask="+*** (**) * ****-****"
        placeholder="+*** (**) * ****-****"
        type="tel"
        autocomplete="tel"
        [label]="('Telefone Celular' | translate) + ' ' + ('(com DDI e DDD)' | translate)"
      />
      <ion-button type="submit" expand="block" [disabled]="!number()">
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
  private readonly recovery = inject(Recovery);

  readonly record = model.required<ForgotPasswordTO>();
  readonly done = output();

  protected readonly isIdentityAsked = computed(() => this.tenant.configuration()?.forgotFieldsString);
  protected readonly number = signal('');
  protected readonly field = form(this.number);

  protected async updateCellPhone(): Promise<void> {
    if (!this.number()) return;
    this.record.update((record) => ({ ...record, mobilePhone: digits(this.number()) }));
    const outcome = await this.busy.run(
      this.recovery.updateCellPhone(this.record()),
      serverMessageOr(FAILURE),
    );
    if (!outcome.ok) return;
    const hiddenMobilePhone = outcome.value?.hiddenMobilePhone;
    if (!hiddenMobilePhone) return void this.messages.presentToast(FAILURE, 'danger');
    this.record.update((record) => ({ ...record, hiddenMobilePhone }));
    this.done.emit();
  }
}
