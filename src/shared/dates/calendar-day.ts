import { Pipe, type PipeTransform } from '@angular/core';
import dayjs from 'dayjs';
import { dayOf } from '../../records/day';

type ServerDay = string | number | null | undefined;

const written = (date: ServerDay) => (dayOf(date) ? dayjs(dayOf(date)).format('DD/MM/YYYY') : '');

/** A calendar day of the server's, alike in every time zone; with a second one, "01/02/2026 até 15/02/2026". */
export const calendarDay = (first: ServerDay, last?: ServerDay): string =>
  last ? `${written(first)} até ${written(last)}` : written(first);

@Pipe({ name: 'calendarDay' })
export class CalendarDayPipe implements PipeTransform {
  readonly transform = calendarDay;
}
