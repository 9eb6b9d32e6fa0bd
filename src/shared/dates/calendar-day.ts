import { Pipe, type PipeTransform } from '@angular/core';
import dayjs from 'dayjs';
import { toYearMonthDay } from '../../records/day';

type ServerDay = string | number | null | undefined;

/** Formats a calendar day from the server, such as "15/02/2026". The device's time zone does not change the day. */
export const formatCalendarDay = (date: ServerDay): string =>
  toYearMonthDay(date) ? dayjs(toYearMonthDay(date)).format('DD/MM/YYYY') : '';

@Pipe({ name: 'calendarDay' })
export class CalendarDayPipe implements PipeTransform {
  readonly transform = formatCalendarDay;
}
