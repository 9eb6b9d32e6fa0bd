import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';

dayjs.extend(localizedFormat);

const dateFormats = {
  short: 'L HH:mm',
  shortDate: 'L',
  shortTime: 'HH:mm',
  longDate: 'LL',
  // These formats are the same in every language.
  dayMonth: 'DD/MM',
  dayTime: 'DD/MM/YYYY HH:mm',
};

/** Formats a date and time in the app's language and the device's time zone, such as "25/12/2026 08:30". */
@Pipe({ name: 'localDate', pure: false })
export class LocalDatePipe implements PipeTransform {
  private readonly translations = inject(TranslateService);

  transform(
    date: string | number | Date | null | undefined,
    format: keyof typeof dateFormats = 'short',
  ): string {
    this.translations.currentLang();
    const time = dayjs(date ?? null);
    return time.isValid() ? time.format(dateFormats[format]) : '';
  }
}
