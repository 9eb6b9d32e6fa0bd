import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  viewChildren,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { alertCircle, timeOutline } from 'ionicons/icons';
import { getToday } from '../../records/day';
import { Tenant } from '../../services/tenant';
import { EmptyCard } from '../../shared/lists/empty-card';
import { ListContent } from '../../shared/lists/list-content';
import { ui } from '../../shared/ui';
import { isTimeMoreThanZero, type PunchCard } from './punch-card';
import { parseTimeCardRowDate } from './time-card-dates';

addIcons({ alertCircle, timeOutline });

const isWeekend = (day: string) => dayjs(day).day() % 6 === 0;

/**
 * Scrolls the row to the lower edge of the page. While the page opens, its size may change, so the scroll position is
 * corrected for one second.
 */
async function scrollRowIntoView(row: HTMLElement): Promise<void> {
  const scroller = await row.closest('ion-content')?.getScrollElement();
  if (!scroller) return;
  const resizeObserver = new ResizeObserver(() => {
    scroller.scrollTop += row.getBoundingClientRect().bottom - scroller.getBoundingClientRect().bottom;
  });
  resizeObserver.observe(scroller);
  setTimeout(() => resizeObserver.disconnect(), 1_000);
}

/** The days of a time card as a table. Tapping a missing punch or missing hours opens a request form. */
@Component({
  selector: 'app-punch-grid',
  imports: [ui, EmptyCard, ListContent, TranslatePipe],
  templateUrl: './punch-grid.html',
  styleUrl: './punch-grid.scss',
})
export class PunchGrid {
  readonly card = input.required<PunchCard>();

  private readonly configuration = inject(Tenant).configuration;
  private readonly canUserSendRequests = computed(() => !!this.configuration()?.abonoControlInTimecard);

  private readonly rowElements = viewChildren<ElementRef<HTMLElement>>('line');
  /** The last month that was opened. The table scrolls when a month is opened, but not when it is refreshed. */
  private scrolledMonth?: string;

  protected readonly dayRows = computed(() => {
    const caption = this.card().selectedMonth()?.monthYearString ?? '';
    return this.card()
      .days.rows()
      .map((day) => {
        const losses = [day.falta, day.atraso].filter(isTimeMoreThanZero);
        const extra = isTimeMoreThanZero(day.extra) ? day.extra : undefined;
        const [date, weekday = ''] = (day.oficialDateStringMobile ?? '').split(/ (.*)/);
        const punches = [day.clockIn1, day.clockOut1, day.clockIn2, day.clockOut2];
        const calendarDay = parseTimeCardRowDate(date, caption);
        return {
          day,
          date,
          weekday,
          losses,
          extra,
          isToday: calendarDay === getToday(),
          isPast: calendarDay <= getToday(),
          isFree: isWeekend(calendarDay) && ![...punches, ...losses, extra].some(Boolean),
          lacksEntry: this.canUserSendRequests() && !day.clockIn1 && !!day.clockOut1,
          lacksExit: this.canUserSendRequests() && !!day.clockIn1 && !day.clockOut1,
          // The user can't send another request if the manager has already excused a part of the missing hours.
          canAskAbono: this.canUserSendRequests() && day.abono === '00:00' && losses.length > 0,
        };
      });
  });

  constructor() {
    // Scrolls to the latest day when the table opens, because most users look for yesterday.
    afterRenderEffect(() => {
      const { months, selectedMonth } = this.card();
      const month = selectedMonth()?.date;
      // Some servers also list future days, so the last row may be later than today.
      const latest = this.rowElements()[this.dayRows().filter(({ isPast }) => isPast).length - 1];
      if (!latest || month === this.scrolledMonth) return;
      this.scrolledMonth = month;
      if (month === months.rows().at(0)?.date) void scrollRowIntoView(latest.nativeElement);
      else void latest.nativeElement.closest('ion-content')?.scrollToTop();
    });
  }
}
