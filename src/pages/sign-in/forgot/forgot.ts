import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { form, FormField, FormRoot, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmark, search } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Busy, serverMessageOr } from '../../../services/busy';
import { Tenant } from '../../../services/tenant';
import { errorsWhileTyping } from '../../../shared/form/errors-while-typing';
import { FieldLook } from '../../../shared/form/field-look';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';
import { type ForgotPasswordTO, type Presence, Recovery } from '../recovery';

addIcons({ checkmark, search });

interface Found {
  record: ForgotPasswordTO;
  byCPF: boolean;
  /** Which identity data the company has on file. Undefined if the company asks for none. */
  presence?: Presence;
}

const problems = {
  unknown: 'Usuário não cadastrado',
  inactive: 'O usuário está inativo',
  unreachable: 'Erro de conexão. Cheque sua rede',
};

/**
 * The first step of password recovery: the app searches for the user and checks whether the password can be recovered.
 */
@Component({
  selector: 'page-forgot',
  imports: [ui, DialogHeader, FieldLook, FormField, FormRoot, TranslatePipe],
  providers: [errorsWhileTyping],
  templateUrl: './forgot.html',
  styleUrl: '../dialog.scss',
})
export class ForgotPage {
  private readonly busy = inject(Busy);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);
  private readonly recovery = inject(Recovery);

  protected readonly username = signal('');
  protected readonly field = form(this.username, (username) => {
    validate(username, () => (this.problem() ? { kind: 'search' } : undefined));
  });

  /** The error of the last search. It is cleared when the user changes the search text. */
  protected readonly problem = linkedSignal({
    source: this.username,
    computation: (): string | undefined => undefined,
  });
  protected readonly found = linkedSignal({
    source: this.username,
    computation: (): Found | undefined => undefined,
  });

  protected readonly isImpossible = computed(() => {
    const found = this.found();
    if (!found) return false;
    const { record, presence } = found;
    if (!presence) return !record.hiddenMobilePhone && !record.hiddenEmail;
    return this.tenant.configuration()?.forgotFields?.some((field) => presence[field] === false) ?? false;
  });
  protected readonly needsIdentity = computed(() =>
    Object.values(this.found()?.presence ?? {}).some((isOnFile) => isOnFile),
  );

  constructor() {
    // Loaded early, so that the search is faster. If this fails, the search loads the configuration again.
    this.tenant.getServerConfiguration().subscribe({ error: console.error });
  }

  protected async searchUser(): Promise<void> {
    this.problem.set(undefined);
    this.found.set(undefined);
    if (!this.username()) return;
    await this.busy.run(this.find());
    const found = this.found();
    if (found && !found.presence && !this.isImpossible()) await this.generateForgotRequest(found);
  }

  protected async generateForgotRequest({ record, byCPF, presence }: Found): Promise<void> {
    const request = await this.busy.run(
      this.recovery.request(record),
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
      { cssClass: 'compact', insistent: 'Toque em Cancelar para sair sem salvar', closesOpener: () => true },
    );
  }

  protected dismiss(): void {
    void this.navigation.close();
  }

  private async find(): Promise<void> {
    const result = await lastValueFrom(this.recovery.find(this.username()));
    if ('reason' in result) return this.problem.set(problems[result.reason]);
    try {
      const { forgotFieldsString } =
        this.tenant.configuration() ?? (await lastValueFrom(this.tenant.getServerConfiguration()));
      const presence = forgotFieldsString
        ? await lastValueFrom(this.recovery.presence(result.record.userId, 1))
        : undefined;
      if (presence && Object.keys(presence).length === 0) this.problem.set(problems.unreachable);
      else this.found.set({ ...result, presence });
    } catch {
      this.problem.set(problems.unreachable);
    }
  }
}
