import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { Clock } from '../../shared/dates/clock';

/** Formats a time as the heading for a day: "Hoje", "Ontem" or "segunda-feira, 12 de maio". */
@Pipe({ name: 'dayHeading', pure: false })
export class DayHeadingPipe implements PipeTransform {
  private readonly texts = inject(TranslateService);
  private readonly clock = inject(Clock);

  transform(time: number): string {
    // Reading this signal updates the heading each minute, so that "Hoje" becomes "Ontem" at midnight.
    this.clock.minutesSinceAppStart();
    const language = this.texts.currentLang() ?? 'pt-BR';
    const daysAgo = dayjs().startOf('day').diff(dayjs(time).startOf('day'), 'day', true);
    if (Math.round(daysAgo) === 0) return this.texts.instant('Hoje') as string;
    if (Math.round(daysAgo) === 1) return this.texts.instant('Ontem') as string;
    const year = dayjs().isSame(time, 'year') ? undefined : 'numeric';
    return new Date(time).toLocaleDateString(language, {
      weekday: 'long',
      day: 'numeric',
      month: 'long',
      year,
    });
  }
}
