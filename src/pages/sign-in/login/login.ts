import { HttpErrorResponse } from '@angular/common/http';
import { Component, computed, DestroyRef, ElementRef, inject, signal, viewChild } from '@angular/core';
import { form, FormField, FormRoot, required } from '@angular/forms/signals';
import type { ViewDidEnter } from '@ionic/angular/common';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { PLATFORM } from '../../../platform/platform';
import { Busy, type Outcome } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Overlays } from '../../../services/overlays/overlays';
import { AuthService } from '../../../services/server/auth';
import { Tenant } from '../../../services/tenant';
import { errorsWhileTyping } from '../../../shared/form/errors-while-typing';
import { ui } from '../../../shared/ui';

/** The login page. After a successful login, the app opens its first page. */
@Component({
  selector: 'page-login',
  imports: [ui, FormField, FormRoot, TranslatePipe],
  providers: [errorsWhileTyping],
  templateUrl: './login.html',
  styleUrl: './login.scss',
})
export class Login implements ViewDidEnter {
  private readonly auth = inject(AuthService);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  private readonly navigation = inject(Navigation);
  private readonly translations = inject(TranslateService);
  private readonly overlays = inject(Overlays);
  private readonly isDesktop = inject(PLATFORM) === 'core';

  protected readonly configuration = this.tenant.configuration;
  protected readonly credentials = signal({ username: '', password: '' });
  protected readonly form = form(this.credentials, (fields) => {
    required(fields.username);
    required(fields.password);
  });

  /**
   * True while the browser displays a saved password, or a preview of one, that the app can't read yet. Chrome hides it
   * until the user's first click or key.
   */
  protected readonly hasHiddenPassword = signal(false);

  private readonly usernameField = viewChild.required<unknown, ElementRef<HTMLIonInputElement>>('username', {
    read: ElementRef,
  });
  private errorToast?: HTMLIonToastElement;

  /**
   * The texts that the company has written for the login page, in the app's language: the label of the user name field
   * and a welcome text.
   */
  protected readonly companyTextsOnLoginPage = computed(() => {
    const configuration = this.configuration();
    switch (this.translations.currentLang()) {
      case 'en':
        return { username: configuration?.phLoginEN, welcome: configuration?.welcomeLoginEN };
      case 'es':
        return { username: configuration?.phLoginES, welcome: configuration?.welcomeLoginES };
      default:
        return { username: configuration?.phLoginPT, welcome: configuration?.welcomeLoginPT };
    }
  });

  constructor() {
    void this.loadCompanyConfiguration();
    inject(DestroyRef).onDestroy(() => void this.errorToast?.dismiss());
  }

  ionViewDidEnter(): void {
    void this.focusUsernameField();
  }

  private async focusUsernameField(): Promise<void> {
    // On phones, the focus would open the keyboard, which covers half of the page.
    if (!this.isDesktop) return;
    const field = this.usernameField().nativeElement;
    // While the splash screen is visible, the field can't take the focus.
    while (field.closest('[inert]')) await new Promise(requestAnimationFrame);
    // If the user is already typing in another field, the focus stays there.
    if (!document.activeElement?.closest('input')) await field.setFocus();
  }

  protected async login(): Promise<void> {
    if (this.form().invalid()) return;
    if (!this.configuration()) await this.busy.run(this.loadCompanyConfiguration());
    const configuration = this.configuration();
    if (!configuration) return;
    const tennant = configuration.tenantId;
    if (!tennant) return this.handleError();
    this.showErrorIfLoginFailed(await this.busy.run(this.auth.login({ ...this.credentials(), tennant })));
  }

  protected openPasswordRecovery(): void {
    void this.errorToast?.dismiss();
    void this.navigation.openModal('ForgotPage', {}, { cssClass: 'compact' });
  }

  protected async openSignupDialog(): Promise<void> {
    void this.errorToast?.dismiss();
    if (await this.navigation.openModal('Signup', {}, { cssClass: 'compact' })) this.openPasswordRecovery();
  }

  private async loadCompanyConfiguration(): Promise<void> {
    try {
      this.tenant.storeConfiguration(await firstValueFrom(this.tenant.getServerConfiguration()));
    } catch (error) {
      void this.handleError(error);
      await this.tenant.getCachedConfiguration().catch(() => undefined);
    }
  }

  private showErrorIfLoginFailed(outcome: Outcome<unknown>): void {
    if (!outcome.ok) void this.handleError(outcome.error);
  }

  /** Displays an error message. All errors except 401 and 403 count as connection errors. */
  private async handleError(error?: unknown): Promise<void> {
    const status = error instanceof HttpErrorResponse ? error.status : 0;
    const phrase =
      status === 401
        ? 'Autenticação falhou'
        : status === 403
          ? 'Usuário ou senha incorretos'
          : 'Erro de conexão. Cheque sua rede';
    void this.errorToast?.dismiss();
    const toasts = await this.overlays.getToastController();
    this.errorToast = await toasts.create({
      message: this.messages.translate(phrase),
      position: 'bottom',
      duration: 6_000,
      cssClass: 'toast-danger',
      buttons: [{ text: 'OK', role: 'cancel' }],
    });
    await this.errorToast.present();
  }
}
