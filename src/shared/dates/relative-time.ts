import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';
import { Clock } from './clock';

dayjs.extend(relativeTime);

/**
 * Formats a time relative to now in the app's language, such as "há 5 minutos". With "short", the text is "5 minutos".
 */
@Pipe({ name: 'relativeTime', pure: false })
export class RelativeTimePipe implements PipeTransform {
  private readonly translations = inject(TranslateService);
  private readonly clock = inject(Clock);

  transform(date: string | number | Date | null | undefined, format?: 'short'): string {
    this.translations.currentLang();
    this.clock.minutesSinceAppStart();
    const time = dayjs(date ?? null);
    return time.isValid() ? time.fromNow(format === 'short') : '';
  }
}
