import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { form, FormRoot } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { AuthService } from '../../../services/server/auth';
import { isServerUnreachableError, serverMessageOr } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { FormHeader } from '../../../shared/form/form-header';
import { NewPasswordFields, newPasswordRules } from '../../../shared/form/new-password';
import { Avatar } from '../../../shared/people/avatar';
import { JobTitlePipe, PersonNamePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';
import { type ForgotPasswordTO, PasswordRecovery, type RecoveringUser } from '../password-recovery';

/** The last step of password recovery: the user enters a new password and is signed in with it. */
@Component({
  selector: 'page-change-password',
  imports: [ui, Avatar, FormHeader, FormRoot, JobTitlePipe, NewPasswordFields, PersonNamePipe, TranslatePipe],
  providers: [formDialog],
  templateUrl: './change-password.html',
  styleUrl: '../dialog.scss',
})
export class ChangePasswordPage implements OnInit {
  private readonly auth = inject(AuthService);
  private readonly busy = inject(Busy);
  protected readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);
  private readonly recovery = inject(PasswordRecovery);

  readonly forgotObject = input.required<ForgotPasswordTO>();

  protected readonly user = signal<RecoveringUser>({ id: 0 });
  protected readonly form = form(signal({ password: '', confirmPassword: '' }), newPasswordRules);
  /** True if the response to an earlier attempt was lost. The server may already have changed the password. */
  private mayServerHaveChangedPassword = false;

  ngOnInit(): void {
    void this.loadUserOfPasswordRecovery();
  }

  protected readonly change = async (): Promise<void> => {
    if (!this.dialog.validateBeforeSaving('Verifique os campos obrigatórios')) return;
    if (this.mayServerHaveChangedPassword && (await this.login())) return;
    const changed = await this.busy.run(
      this.recovery.updatePassword(this.forgotObject().id, this.user().id, this.form.password().value()),
      serverMessageOr('Por favor, tente novamente'),
    );
    if (!changed.ok) {
      this.mayServerHaveChangedPassword ||= isServerUnreachableError(changed.error);
      return;
    }
    await this.messages.presentSimpleAlert(
      'Troca de senha realizada com sucesso!',
      'Realizando Login...',
      'Ok',
    );
    // If the sign-in fails, the user can sign in with the new password on the login page.
    if (!(await this.login())) this.returnToLoginPage();
  };

  protected readonly areYouSure = async (): Promise<void> => {
    const isSure = await this.messages.presentQuestion(
      'Tem certeza que deseja sair ?!',
      'Será necessário solicitar novamente a recuperação de senha.',
      'Sair',
      'Cancelar',
    );
    if (isSure) this.returnToLoginPage();
  };

  private async loadUserOfPasswordRecovery(): Promise<void> {
    const outcome = await this.busy.run(this.recovery.getUser(this.forgotObject().id));
    if (outcome.ok && outcome.value && outcome.value.id > 0) return this.user.set(outcome.value);
    if (!outcome.ok && isServerUnreachableError(outcome.error)) {
      const shouldRetry = await this.messages.presentQuestion(
        'Atenção',
        'Erro de conexão. Cheque sua rede',
        'Tentar novamente',
        'Sair',
      );
      return shouldRetry ? this.loadUserOfPasswordRecovery() : this.returnToLoginPage();
    }
    await this.messages.presentSimpleAlert(
      'Atenção',
      'O prazo de utilização desta solicitação expirou, por favor, faça uma nova solicitação.',
    );
    this.returnToLoginPage();
  }

  private async login(): Promise<boolean> {
    const { email, cpf, externalCode } = this.user();
    const credentials = {
      username: email || cpf || externalCode || '',
      password: this.form.password().value(),
      tennant: this.tenant.configuration()?.tenantId ?? '',
    };
    const outcome = await this.busy.run(
      this.auth.login(credentials).pipe(tap(() => void this.navigation.close(true))),
    );
    return outcome.ok;
  }

  private returnToLoginPage(): void {
    this.navigation.clearRootPagesInBackStack();
    void this.navigation.setRoot('Login');
  }
}
