import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { form, FormField, FormRoot, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmark, search } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Busy } from '../../../services/overlays/busy';
import { serverMessageOr } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { errorsWhileTyping } from '../../../shared/form/errors-while-typing';
import { FieldDefaults } from '../../../shared/form/field-defaults';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';
import { type ForgotPasswordTO, type IdentityDataOnFile, PasswordRecovery } from '../password-recovery';

addIcons({ checkmark, search });

interface FoundUser {
  record: ForgotPasswordTO;
  byCPF: boolean;
  /**
   * Which identity data the company has stored about the user. Undefined if users don't have to confirm their identity.
   */
  presence?: IdentityDataOnFile;
}

const searchErrorTexts = {
  unknown: 'Usuário não cadastrado',
  inactive: 'O usuário está inativo',
  unreachable: 'Erro de conexão. Cheque sua rede',
};

/**
 * The first step of password recovery: the app searches for the user and checks whether the password can be recovered.
 */
@Component({
  selector: 'page-forgot',
  imports: [ui, DialogHeader, FieldDefaults, FormField, FormRoot, TranslatePipe],
  providers: [errorsWhileTyping],
  templateUrl: './forgot.html',
  styleUrl: '../dialog.scss',
})
export class ForgotPage {
  private readonly busy = inject(Busy);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);
  private readonly recovery = inject(PasswordRecovery);

  protected readonly username = signal('');
  protected readonly usernameField = form(this.username, (username) => {
    validate(username, () => (this.searchError() ? { kind: 'search' } : undefined));
  });

  /** The error of the last search. It is cleared when the user changes the search text. */
  protected readonly searchError = linkedSignal({
    source: this.username,
    computation: (): string | undefined => undefined,
  });
  protected readonly foundUser = linkedSignal({
    source: this.username,
    computation: (): FoundUser | undefined => undefined,
  });

  protected readonly isPasswordRecoveryImpossible = computed(() => {
    const found = this.foundUser();
    if (!found) return false;
    const { record, presence } = found;
    if (!presence) return !record.hiddenMobilePhone && !record.hiddenEmail;
    return this.tenant.configuration()?.forgotFields?.some((field) => presence[field] === false) ?? false;
  });
  protected readonly mustUserConfirmIdentity = computed(() =>
    Object.values(this.foundUser()?.presence ?? {}).some((isOnFile) => isOnFile),
  );

  constructor() {
    // Loading the configuration early makes the search faster. If this fails, the search loads the configuration again.
    this.tenant.getServerConfiguration().subscribe({ error: console.error });
  }

  protected async searchUser(): Promise<void> {
    this.searchError.set(undefined);
    this.foundUser.set(undefined);
    if (!this.username()) return;
    await this.busy.run(this.findUserForPasswordRecovery());
    const found = this.foundUser();
    if (found && !found.presence && !this.isPasswordRecoveryImpossible())
      await this.generateForgotRequest(found);
  }

  /** Asks the server to start the password recovery, and opens the dialog with the next steps. */
  protected async generateForgotRequest({ record, byCPF, presence }: FoundUser): Promise<void> {
    const request = await this.busy.run(
      this.recovery.requestRecovery(record),
      serverMessageOr('Houve um erro na requisição. Tente novamente'),
    );
    if (!request.ok) return;
    const skipsIdentityCheck = !presence;
    await this.navigation.openModal(
      'ForgotModalPage',
      {
        forgotObject: { ...record, id: request.value },
        validCPF: byCPF,
        hasConfirmData: skipsIdentityCheck,
        hasUpdatedMobilePhone: skipsIdentityCheck,
        userName: this.username(),
      },
      {
        cssClass: 'compact',
        preventClose: 'Toque em Cancelar para sair sem salvar',
        shouldCloseOpener: () => true,
      },
    );
  }

  protected dismiss(): void {
    void this.navigation.close();
  }

  private async findUserForPasswordRecovery(): Promise<void> {
    const result = await lastValueFrom(this.recovery.findUser(this.username()));
    if ('reason' in result) return this.searchError.set(searchErrorTexts[result.reason]);
    try {
      const { forgotFieldsString } =
        this.tenant.configuration() ?? (await lastValueFrom(this.tenant.getServerConfiguration()));
      const presence = forgotFieldsString
        ? await lastValueFrom(this.recovery.checkWhichIdentityDataExists(result.record.userId, 1))
        : undefined;
      if (presence && Object.keys(presence).length === 0) this.searchError.set(searchErrorTexts.unreachable);
      else this.foundUser.set({ ...result, presence });
    } catch {
      this.searchError.set(searchErrorTexts.unreachable);
    }
  }
}
