import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';

dayjs.extend(relativeTime);

/** "há 5 minutos", in the app's language. */
@Pipe({ name: 'relativeTime', pure: false })
export class RelativeTimePipe implements PipeTransform {
  private readonly texts = inject(TranslateService);

  transform(date: string | number | Date | null | undefined): string {
    this.texts.currentLang();
    const time = dayjs(date ?? null);
    return time.isValid() ? time.fromNow() : '';
  }
}
