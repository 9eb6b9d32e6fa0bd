import { Component, inject, input, signal } from '@angular/core';
import { apply, form, FormRoot, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { map, of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { AuthService } from '../../../services/server/auth';
import { isServerUnreachableError } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { NewPasswordFields, newPasswordRules } from '../../../shared/form/new-password';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { ProfileCard } from '../../../shared/people/profile-card';
import { ui } from '../../../shared/ui';
import type { FullUserTO } from '../../people/records';

const WRONG_PASSWORD_TEXT = 'A senha inserida é diferente da cadastrada';

/**
 * Changes the user's password, then signs in with the new password.
 *
 * If the server's response is lost, the server may have changed the password anyway. On the next attempt, the server
 * then rejects the old password. The page therefore also checks the new password: if the server accepts it, the change
 * has succeeded.
 */
@Component({
  selector: 'page-directory-update-password',
  imports: [ui, formUi, FormRoot, NewPasswordFields, PersonNamePipe, ProfileCard, TranslatePipe],
  providers: [formDialog],
  templateUrl: './directory-update-password.html',
})
export class DirectoryUpdatePasswordPage {
  readonly selectedUser = input.required<FullUserTO>();

  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly busy = inject(Busy);
  protected readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);

  /**
   * The text that the server has rejected as the current password. The field shows an error until the user changes the
   * text.
   */
  private readonly passwordRejectedByServer = signal<string | undefined>(undefined);
  /** True if the server's response to an earlier attempt was lost. The server may already have changed the password. */
  private mayServerHaveChangedPassword = false;
  protected readonly form = form(
    signal({ actualPassword: '', next: { password: '', confirmPassword: '' } }),
    (fields) => {
      validate(fields.actualPassword, ({ value }) => {
        if (value() === this.passwordRejectedByServer())
          return { kind: 'different', message: WRONG_PASSWORD_TEXT };
        return value() ? undefined : { kind: 'required' };
      });
      apply(fields.next, newPasswordRules);
    },
  );

  protected readonly change = async (): Promise<void> => {
    if (this.form().invalid()) return;
    const { id } = this.selectedUser();
    const { actualPassword, next } = this.form().value();
    const checkPassword = (password: string) =>
      this.api.withoutRefresh
        .post<boolean | null>('/directory/checkPassword', { id, password })
        .pipe(map((isCorrect) => isCorrect === true));
    // The server may have ended the session. A refresh before the new sign-in would then sign the user out.
    const changeRequest = this.api.withoutRefresh
      .send('PUT', '/directory/updatePassword', { id, password: next.password })
      .pipe(map(() => true));
    const outcome = await this.busy.run(
      checkPassword(actualPassword).pipe(
        switchMap((isCorrect) => {
          if (isCorrect) return changeRequest;
          return this.mayServerHaveChangedPassword ? checkPassword(next.password) : of(false);
        }),
      ),
      'Por favor, tente novamente',
    );
    if (!outcome.ok) {
      this.mayServerHaveChangedPassword ||= isServerUnreachableError(outcome.error);
      return;
    }
    if (!outcome.value) {
      this.passwordRejectedByServer.set(actualPassword);
      return this.messages.presentToast(WRONG_PASSWORD_TEXT, 'danger');
    }
    await this.messages.presentSimpleAlert('Atenção', 'Senha alterada com sucesso', 'Ok');
    await this.login(next.password);
  };

  /** Signs in with the new password. This reloads the whole app. */
  private async login(password: string): Promise<void> {
    const outcome = await this.busy.run(
      this.auth.login({
        username: this.selectedUser().email ?? '',
        password,
        tennant: this.tenant.configuration()?.tenantId ?? '',
      }),
    );
    if (outcome.ok) return this.navigation.close();
    // If the sign-in fails, the user can sign in with the new password on the login page.
    await this.auth.logout();
  }
}
