import { inject, Pipe, type PipeTransform, Service, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';

dayjs.extend(relativeTime);

/** Passes with the minutes, so that what depends on the time is drawn again. */
@Service()
class Clock {
  readonly minute = signal(0);

  constructor() {
    const tick = () => this.minute.update((minute) => minute + 1);
    setInterval(tick, 60_000);
    // While nobody looks, it may stand still.
    document.addEventListener('visibilitychange', tick);
  }
}

/** "há 5 minutos", in the app's language; `short` gives "5 minutos". */
@Pipe({ name: 'relativeTime', pure: false })
export class RelativeTimePipe implements PipeTransform {
  private readonly texts = inject(TranslateService);
  private readonly clock = inject(Clock);

  transform(date: string | number | Date | null | undefined, form?: 'short'): string {
    this.texts.currentLang();
    this.clock.minute();
    const time = dayjs(date ?? null);
    return time.isValid() ? time.fromNow(form === 'short') : '';
  }
}
