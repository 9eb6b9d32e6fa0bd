import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** Formats a number in the app's language, such as "1.250,5". Text stays unchanged. */
@Pipe({ name: 'localNumber', pure: false })
export class LocalNumberPipe implements PipeTransform {
  private readonly translations = inject(TranslateService);

  transform(number: number | string | null | undefined, maximumFractionDigits = 20): string {
    if (typeof number !== 'number') return number ?? '';
    // Small whole numbers look the same in every language, so they need no slow formatting.
    if (number >= 0 && number < 1_000 && Number.isInteger(number)) return String(number);
    return number.toLocaleString(this.translations.currentLang() ?? undefined, { maximumFractionDigits });
  }
}
