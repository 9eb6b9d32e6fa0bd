import 'dayjs/locale/en-gb';
import 'dayjs/locale/es';
import 'dayjs/locale/pt-br';
import { afterNextRender, inject, Injector, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { Device } from '../platform/device';
import { Api, path } from './server/api';

interface Language {
  translationFile: 'pt-BR' | 'en' | 'es';
  dayjsLocale: string;
  /** The language code that the server stores for the user. */
  serverLocale: 'pt-BR' | 'en-US' | 'es-ES';
}

const spanish: Language = { translationFile: 'es', dayjsLocale: 'es', serverLocale: 'es-ES' };
const english: Language = { translationFile: 'en', dayjsLocale: 'en-gb', serverLocale: 'en-US' };
const portuguese: Language = { translationFile: 'pt-BR', dayjsLocale: 'pt-br', serverLocale: 'pt-BR' };

/**
 * Updates the labels of Ionic's buttons after a change of language. Ionic copies an `aria-label` into its button only
 * once.
 */
function copyAriaLabelsToIonicButtons(): void {
  for (const { ariaLabel, shadowRoot } of document.querySelectorAll('[aria-label]'))
    shadowRoot?.querySelector('button[aria-label]')?.setAttribute('aria-label', ariaLabel ?? '');
}

/** Sets the app's language: the language that the user has chosen, or else the device's language. */
@Service()
export class LanguageService {
  private readonly translations = inject(TranslateService);
  private readonly device = inject(Device);
  private readonly injector = inject(Injector);
  private readonly api = inject(Api);

  /**
   * Changes the app's language to the device's language. If `userIdToSaveFor` is given, the server also stores this
   * language for the user.
   */
  async getDeviceLocale(userIdToSaveFor?: number): Promise<void> {
    try {
      this.setPreferredLocale(await this.device.getDeviceLanguage(), userIdToSaveFor);
    } catch {
      this.applyLanguageToApp(portuguese);
    }
  }

  setPreferredLocale(locale: string, userIdToSaveFor?: number): void {
    const language = locale.includes('es') ? spanish : locale.includes('en') ? english : portuguese;
    this.applyLanguageToApp(language);
    if (userIdToSaveFor !== undefined)
      this.updateUserPreferredLanguage(userIdToSaveFor, language.serverLocale);
  }

  private applyLanguageToApp({ translationFile, dayjsLocale }: Language): void {
    this.translations.use(translationFile).subscribe({
      next: () => afterNextRender(copyAriaLabelsToIonicButtons, { injector: this.injector }),
      error: console.error,
    });
    dayjs.locale(dayjsLocale);
    document.documentElement.lang = translationFile;
  }

  private updateUserPreferredLanguage(userId: number, newLocale: Language['serverLocale']): void {
    this.api.withoutRefresh
      .send('PUT', path`/directory/${userId}/updatePreferredLocale`, null, { newLocale })
      .subscribe({ error: console.error });
  }
}
