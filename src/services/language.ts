import 'dayjs/locale/en-gb';
import 'dayjs/locale/es';
import 'dayjs/locale/pt-br';
import { afterNextRender, inject, Injector, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { Device } from '../platform/device';
import { Api, path } from './api';

interface Language {
  texts: 'pt-BR' | 'en' | 'es';
  dates: string;
  /** The language code that the server stores for the user. */
  saved: 'pt-BR' | 'en-US' | 'es-ES';
}

const spanish: Language = { texts: 'es', dates: 'es', saved: 'es-ES' };
const english: Language = { texts: 'en', dates: 'en-gb', saved: 'en-US' };
const portuguese: Language = { texts: 'pt-BR', dates: 'pt-br', saved: 'pt-BR' };

/**
 * Ionic copies an `aria-label` to the button inside its component only once. After a change of language, the copy has
 * to be updated here.
 */
function renameButtons(): void {
  for (const { ariaLabel, shadowRoot } of document.querySelectorAll('[aria-label]'))
    shadowRoot?.querySelector('button[aria-label]')?.setAttribute('aria-label', ariaLabel ?? '');
}

/** The app's language: the user's saved one, or else the device's. */
@Service()
export class LanguageService {
  private readonly texts = inject(TranslateService);
  private readonly device = inject(Device);
  private readonly injector = inject(Injector);
  private readonly api = inject(Api);

  /** Uses the device's language. With a user's id, the server also stores this language for the user. */
  async getDeviceLocale(saveForUser?: number): Promise<void> {
    try {
      this.setPreferredLocale(await this.device.language(), saveForUser);
    } catch {
      this.use(portuguese);
    }
  }

  setPreferredLocale(locale: string, saveForUser?: number): void {
    const language = locale.includes('es') ? spanish : locale.includes('en') ? english : portuguese;
    this.use(language);
    if (saveForUser !== undefined) this.updateUserPreferredLanguage(saveForUser, language.saved);
  }

  private use({ texts, dates }: Language): void {
    this.texts.use(texts).subscribe({
      next: () => afterNextRender(renameButtons, { injector: this.injector }),
      error: console.error,
    });
    dayjs.locale(dates);
    document.documentElement.lang = texts;
  }

  private updateUserPreferredLanguage(userId: number, newLocale: Language['saved']): void {
    this.api.withoutRefresh
      .send('PUT', path`/directory/${userId}/updatePreferredLocale`, null, { newLocale })
      .subscribe({ error: console.error });
  }
}
