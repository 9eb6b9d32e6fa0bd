import { Component, inject, input, signal } from '@angular/core';
import { apply, form, FormRoot, readonly, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { isName } from '../../../records/account-rules';
import { Api } from '../../../services/api';
import { AuthService } from '../../../services/auth';
import { Busy, isUnreachable, type Outcome, serverMessageOr } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { Tenant } from '../../../services/tenant';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { NewPasswordFields, newPasswordRules } from '../../../shared/form/new-password';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';
import type { SignupUserTO } from '../signup/signup';

interface Account {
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
   * The account, once the server has created it. If the sign-in fails, the next attempt doesn't create the account
   * again.
   */
  private readonly created = signal<Account | undefined>(undefined);
  /** True if the response to the last attempt was lost. The server may already have created the account. */
  private isUncertain = false;

  protected readonly form = form(
    signal({ firstName: '', lastName: '', newPassword: { password: '', confirmPassword: '' } }),
    (fields) => {
      for (const name of [fields.firstName, fields.lastName])
        validate(name, ({ value }) =>
          isName(value()) ? undefined : { kind: 'name', message: 'Por favor, insira um nome válido' },
        );
      apply(fields.newPassword, newPasswordRules);
      readonly(fields, () => this.created() !== undefined);
    },
  );

  protected readonly save = async (): Promise<void> => {
    if (!this.dialog.check()) return;
    if (this.isUncertain && (await this.login(this.setUserObject())).ok) return;
    const account = this.created() ?? (await this.createAccount());
    if (!account) return;
    const outcome = await this.login(account);
    if (!outcome.ok) void this.presentSimpleAlert(outcome.error);
  };

  private async createAccount(): Promise<Account | undefined> {
    const account = this.setUserObject();
    const outcome = await this.busy.run(this.api.send('POST', '/directory/', account));
    if (!outcome.ok) {
      this.isUncertain ||= isUnreachable(outcome.error);
      void this.presentSimpleAlert(outcome.error);
      return undefined;
    }
    this.isUncertain = false;
    this.created.set(account);
    await this.messages.presentSimpleAlert(
      `${this.messages.translate('Seja bem vindo a')} ${this.tenant.configuration()?.title ?? ''} !`,
      'Você será redirecionado para a tela inicial',
    );
    return account;
  }

  private login(account: Account): Promise<Outcome<void>> {
    const credentials = {
      ...account,
      username: account.email,
      tennant: this.tenant.configuration()?.tenantId ?? '',
    };
    return this.busy.run(this.auth.login(credentials).pipe(tap(() => void this.navigation.close(true))));
  }

  private setUserObject(): Account {
    const { firstName, lastName, newPassword } = this.form().value();
    return { email: this.newUser().username, password: newPassword.password, firstName, lastName };
  }

  private presentSimpleAlert(failure: unknown): Promise<void> {
    const reason = serverMessageOr('Houve um erro na requisição. Tente novamente');
    return this.messages.presentSimpleAlert('Error', reason(failure));
  }
}
