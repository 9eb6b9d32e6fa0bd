import { Component, computed, inject, model, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { call, mail } from 'ionicons/icons';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { serverMessageOr } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { ui } from '../../../shared/ui';
import { type ForgotPasswordTO, PasswordRecovery } from '../password-recovery';

addIcons({ call, mail });

const SEND_CODE_FAILED_TEXT = 'Erro ao enviar código. Por favor, tente novamente';

/** The step of password recovery in which the user chooses to receive the code by SMS or by e-mail. */
@Component({
  selector: 'app-channel-step',
  imports: [ui, TranslatePipe],
  template: `
    <section>
      <h2 tabindex="-1">{{ 'Código de Verificação' | translate }}</h2>
      <p>{{ 'Escolha como deseja receber o código de verificação' | translate }}</p>
      @if (record().hiddenMobilePhone; as phone) {
        <ion-button expand="block" (click)="sendVerifyCode(true)">
          <ion-icon slot="start" name="call" />
          {{ 'SMS para' | translate }} {{ phone.toLowerCase() }}
        </ion-button>
      }
      @if (hiddenEmail(); as email) {
        <ion-button expand="block" (click)="sendVerifyCode(false)">
          <ion-icon slot="start" name="mail" />
          {{ 'E-mail para' | translate }} {{ email.toLowerCase() }}
        </ion-button>
      }
    </section>
  `,
  styleUrl: '../dialog.scss',
})
export class ChannelStep {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  private readonly recovery = inject(PasswordRecovery);

  readonly record = model.required<ForgotPasswordTO>();
  readonly codeSent = output();

  /**
   * The partly hidden e-mail address that can receive the verification code. Undefined if the company asks users to
   * confirm their identity, because the code is then sent only by SMS.
   */
  protected readonly hiddenEmail = computed(() =>
    this.tenant.configuration()?.forgotFieldsString ? undefined : this.record().hiddenEmail,
  );

  protected async sendVerifyCode(sendSms: boolean): Promise<void> {
    this.record.update((record) => ({ ...record, sendSms }));
    const outcome = await this.busy.run(
      this.recovery.sendVerifyCode(this.record()),
      serverMessageOr(SEND_CODE_FAILED_TEXT),
    );
    if (!outcome.ok) return;
    if (!(outcome.value > 0)) return void this.messages.presentToast(SEND_CODE_FAILED_TEXT, 'danger');
    this.record.update((record) => ({ ...record, id: outcome.value }));
    this.codeSent.emit();
  }
}
