import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';
import type { ForgotPasswordTO } from '../password-recovery';
import { ChannelStep } from './channel-step';
import { CodeStep } from './code-step';
import { IdentityStep } from './identity-step';
import { PhoneStep } from './phone-step';

/**
 * The middle steps of password recovery: confirm the identity, enter a phone number, choose SMS or e-mail, and enter
 * the code.
 */
@Component({
  selector: 'page-forgot-modal',
  imports: [ui, ChannelStep, CodeStep, DialogHeader, IdentityStep, PhoneStep],
  template: `
    <app-dialog-header heading="Recuperação de Senha" (cancelled)="dismiss()" />
    <ion-content>
      @switch (passwordRecoveryStep()) {
        @case ('identity') {
          <app-identity-step
            [(record)]="record"
            [validCPF]="validCPF()"
            [userName]="userName()"
            (identityConfirmed)="isIdentityConfirmed.set(true)"
          />
        }
        @case ('phone') {
          <app-phone-step [(record)]="record" (phoneNumberUpdated)="hasPhoneNumber.set(true)" />
        }
        @case ('channel') {
          <app-channel-step [(record)]="record" (codeSent)="isVerificationCodeSent.set(true)" />
        }
        @case ('code') {
          <app-code-step
            [record]="record()"
            (codeConfirmed)="changePassword()"
            (newCodeRequested)="dismiss()"
          />
        }
      }
    </ion-content>
  `,
})
export class ForgotModalPage {
  private readonly navigation = inject(Navigation);

  readonly forgotObject = input.required<ForgotPasswordTO>();
  /**
   * True if the user has already entered the CPF (Brazilian tax number) to find the account. The next steps then don't
   * ask for the CPF again.
   */
  readonly validCPF = input(false);
  readonly hasConfirmData = input(false);
  readonly hasUpdatedMobilePhone = input(false);
  readonly userName = input('');

  protected readonly record = linkedSignal(this.forgotObject);
  protected readonly isIdentityConfirmed = linkedSignal(this.hasConfirmData);
  protected readonly hasPhoneNumber = linkedSignal(this.hasUpdatedMobilePhone);
  protected readonly isVerificationCodeSent = signal(false);

  protected readonly passwordRecoveryStep = computed(() => {
    if (!this.isIdentityConfirmed()) return 'identity';
    if (!this.hasPhoneNumber()) return 'phone';
    return this.isVerificationCodeSent() ? 'code' : 'channel';
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The focused field disappears with its step, so the new step must take the focus.
    afterRenderEffect(() => {
      this.passwordRecoveryStep();
      const field = host.querySelector('ion-input');
      if (field) void field.getInputElement().then((input) => input.focus());
      else host.querySelector('h2')?.focus();
    });
  }

  protected dismiss(): void {
    void this.navigation.close();
  }

  protected changePassword(): void {
    void this.navigation.openModal(
      'ChangePasswordPage',
      { forgotObject: this.record() },
      {
        cssClass: 'compact',
        preventClose: 'Toque em Cancelar para sair sem salvar',
        shouldCloseOpener: () => true,
      },
    );
  }
}
