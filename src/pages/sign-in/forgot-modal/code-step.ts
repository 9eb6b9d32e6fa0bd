import { Component, computed, inject, input, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { form, FormField, FormRoot } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { interval, map } from 'rxjs';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { serverMessageOr } from '../../../services/server/server-errors';
import { FieldDefaults } from '../../../shared/form/field-defaults';
import { ui } from '../../../shared/ui';
import { type ForgotPasswordTO, PasswordRecovery } from '../password-recovery';

const WRONG_CODE_TEXT = 'O código inserido é diferente do enviado';

/**
 * The step of password recovery in which the user enters the verification code. The code expires after some minutes.
 */
@Component({
  selector: 'app-code-step',
  imports: [ui, FieldDefaults, FormField, FormRoot, TranslatePipe],
  templateUrl: './code-step.html',
  styleUrl: '../dialog.scss',
})
export class CodeStep {
  private readonly busy = inject(Busy);
  private readonly recovery = inject(PasswordRecovery);
  private readonly messages = inject(Messages);

  readonly record = input.required<ForgotPasswordTO>();
  readonly codeConfirmed = output();
  readonly newCodeRequested = output();

  protected readonly typedCode = signal('');
  protected readonly codeField = form(this.typedCode);

  private readonly sentAt = Date.now();
  /** Calculated from the clock, because the interval stops while the app is in the background. */
  private readonly elapsedSeconds = toSignal(
    interval(1_000).pipe(map(() => Math.floor((Date.now() - this.sentAt) / 1_000))),
    { initialValue: 0 },
  );
  protected readonly secondsUntilCodeExpires = computed(() =>
    Math.max(0, (this.record().sendSms ? 120 : 600) - 1 - this.elapsedSeconds()),
  );

  protected async confirmCode(): Promise<void> {
    // Pasted codes may contain spaces.
    const tokenNumber = this.typedCode().replace(/\s/g, '');
    if (this.secondsUntilCodeExpires() === 0 || !tokenNumber) return;
    this.messages.closeOutdatedToast(WRONG_CODE_TEXT);
    const outcome = await this.busy.run(
      this.recovery.verifyTokenNumber({ ...this.record(), tokenNumber }),
      serverMessageOr('Erro ao validar código'),
    );
    if (!outcome.ok) return;
    if (outcome.value) this.codeConfirmed.emit();
    else void this.messages.presentToast(WRONG_CODE_TEXT, 'danger');
  }
}
