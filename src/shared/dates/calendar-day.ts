import { Pipe, type PipeTransform } from '@angular/core';
import dayjs from 'dayjs';
import { dayOf } from '../../records/day';

const written = (date?: string | number | null) => (date ? dayjs(dayOf(date)).format('DD/MM/YYYY') : '');

/** A calendar day of the server's, alike in every time zone; with a second one, "01/02/2026 até 15/02/2026". */
@Pipe({ name: 'calendarDay' })
export class CalendarDayPipe implements PipeTransform {
  transform(first?: string | number | null, last?: string | number | null): string {
    return last ? `${written(first)} até ${written(last)}` : written(first);
  }
}
