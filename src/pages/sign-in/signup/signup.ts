import { Component, inject, signal } from '@angular/core';
import { form, FormField, FormRoot, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { isValidEmail } from '../../../records/account-rules';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { settings } from '../../../settings/settings';
import { errorsWhileTyping } from '../../../shared/form/errors-while-typing';
import { FieldDefaults } from '../../../shared/form/field-defaults';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';

export interface SignupUserTO {
  /** The e-mail address in lower case. */
  username: string;
  /** The address of the default profile picture. */
  temporaryImageArray: string;
}

/** The first step of signing up: the user enters an e-mail address that no other account uses. */
@Component({
  selector: 'page-signup',
  imports: [ui, DialogHeader, FieldDefaults, FormField, FormRoot, TranslatePipe],
  providers: [errorsWhileTyping],
  template: `
    <app-dialog-header heading="Criar Conta" (cancelled)="dismiss()" />
    <ion-content>
      <form [formRoot]="emailField" (submit)="checkUserName(username())">
        <h2>{{ 'Cadastre-se com' | translate }}</h2>
        <ion-input
          [formField]="emailField"
          type="email"
          autofocus
          autocapitalize="off"
          autocomplete="email"
          label="E-mail"
          [clearInput]="true"
        />
        <ion-button type="submit" expand="block" [disabled]="emailField().invalid()">
          {{ 'Continuar' | translate }}
        </ion-button>
      </form>
    </ion-content>
  `,
  styleUrl: '../dialog.scss',
})
export class Signup {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);
  private readonly messages = inject(Messages);

  protected readonly username = signal('');
  protected readonly emailField = form(this.username, (address) => {
    validate(address, ({ value }) =>
      isValidEmail(value()) ? undefined : { kind: 'email', message: 'Por favor, insira um e-mail válido' },
    );
  });

  /** Opens the next step if no account uses the e-mail address. Otherwise offers to recover the password. */
  protected async checkUserName(typedEmail: string): Promise<void> {
    if (this.emailField().invalid()) return;
    const email = typedEmail.toLowerCase();
    const availability = await this.busy.run(
      this.api.get<boolean>('/directory/checkEmail', { email }),
      'Houve um erro na requisição. Tente novamente',
    );
    if (!availability.ok) return;
    if (availability.value) return this.openSignupDetails(email);
    const wantsRecovery = await this.messages.presentQuestion(
      'Atenção!',
      'O usuário já está em uso.',
      'Recuperar Senha',
      'OK',
    );
    if (wantsRecovery) await this.navigation.close(true);
  }

  protected dismiss(): void {
    void this.navigation.close();
  }

  private async openSignupDetails(email: string): Promise<void> {
    const newUser: SignupUserTO = { username: email, temporaryImageArray: settings.defaultUserPictureUrl };
    await this.navigation.openModal(
      'SignupDetailPage',
      { newUser },
      {
        cssClass: 'compact',
        preventClose: 'Toque em Cancelar para sair sem salvar',
        shouldCloseOpener: Boolean,
      },
    );
  }
}
