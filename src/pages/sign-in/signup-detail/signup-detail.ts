import { Component, inject, input, signal } from '@angular/core';
import { apply, form, FormRoot, readonly, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { isValidFirstOrLastName } from '../../../records/account-rules';
import { Busy, type Outcome } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { AuthService } from '../../../services/server/auth';
import { isServerUnreachableError, serverMessageOr } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { NewPasswordFields, newPasswordRules } from '../../../shared/form/new-password';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';
import type { SignupUserTO } from '../signup/signup';

interface NewAccount {
  email: string;
  password: string;
  firstName: string;
  lastName: string;
}

/** The second step of signing up: the user enters a name and a password, and is signed in with the new account. */
@Component({
  selector: 'page-signup-detail',
  imports: [ui, formUi, Avatar, FormRoot, NewPasswordFields, TranslatePipe],
  providers: [formDialog],
  templateUrl: './signup-detail.html',
  styleUrl: '../dialog.scss',
})
export class SignupDetailPage {
  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly busy = inject(Busy);
  protected readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);

  readonly newUser = input.required<SignupUserTO>();

  /**
   * The account that the server has created. If the sign-in fails, the next attempt signs in to this account instead of
   * creating another one.
   */
  private readonly createdAccount = signal<NewAccount | undefined>(undefined);
  /** True if the response to an earlier attempt was lost. The server may already have created the account. */
  private mayServerHaveCreatedAccount = false;

  protected readonly form = form(
    signal({ firstName: '', lastName: '', newPassword: { password: '', confirmPassword: '' } }),
    (fields) => {
      for (const name of [fields.firstName, fields.lastName])
        validate(name, ({ value }) =>
          isValidFirstOrLastName(value())
            ? undefined
            : { kind: 'name', message: 'Por favor, insira um nome válido' },
        );
      apply(fields.newPassword, newPasswordRules);
      readonly(fields, () => this.createdAccount() !== undefined);
    },
  );

  protected readonly save = async (): Promise<void> => {
    if (!this.dialog.validateBeforeSaving()) return;
    if (this.mayServerHaveCreatedAccount && (await this.login(this.setUserObject())).ok) return;
    const account = this.createdAccount() ?? (await this.createAccount());
    if (!account) return;
    const outcome = await this.login(account);
    if (!outcome.ok) void this.presentSimpleAlert(outcome.error);
  };

  private async createAccount(): Promise<NewAccount | undefined> {
    const account = this.setUserObject();
    const outcome = await this.busy.run(this.api.send('POST', '/directory/', account));
    if (!outcome.ok) {
      this.mayServerHaveCreatedAccount ||= isServerUnreachableError(outcome.error);
      void this.presentSimpleAlert(outcome.error);
      return undefined;
    }
    this.mayServerHaveCreatedAccount = false;
    this.createdAccount.set(account);
    await this.messages.presentSimpleAlert(
      `${this.messages.translate('Seja bem vindo a')} ${this.tenant.configuration()?.title ?? ''} !`,
      'Você será redirecionado para a tela inicial',
    );
    return account;
  }

  private login(account: NewAccount): Promise<Outcome<void>> {
    const credentials = {
      ...account,
      username: account.email,
      tennant: this.tenant.configuration()?.tenantId ?? '',
    };
    return this.busy.run(this.auth.login(credentials).pipe(tap(() => void this.navigation.close(true))));
  }

  /** Returns the account with the data that the user has entered. */
  private setUserObject(): NewAccount {
    const { firstName, lastName, newPassword } = this.form().value();
    return { email: this.newUser().username, password: newPassword.password, firstName, lastName };
  }

  /** Displays why the account could not be created, or why the sign-in has failed. */
  private presentSimpleAlert(signupError: unknown): Promise<void> {
    const reason = serverMessageOr('Houve um erro na requisição. Tente novamente');
    return this.messages.presentSimpleAlert('Error', reason(signupError));
  }
}
