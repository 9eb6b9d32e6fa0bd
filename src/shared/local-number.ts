import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** A number as the app's language writes it, with all its digits unless fewer will do: "1.250,5". None is nothing, and words stay. */
@Pipe({ name: 'localNumber', pure: false })
export class LocalNumberPipe implements PipeTransform {
  private readonly texts = inject(TranslateService);

  transform(number: number | string | null | undefined, maximumFractionDigits = 20): string {
    if (typeof number !== 'number') return number ?? '';
    // Every language writes small ones alike, and the rows of a scrolling list have no time to ask.
    if (number >= 0 && number < 1_000 && Number.isInteger(number)) return String(number);
    return number.toLocaleString(this.texts.currentLang() ?? undefined, { maximumFractionDigits });
  }
}
