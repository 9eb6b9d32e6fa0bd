import { Pipe, type PipeTransform } from '@angular/core';
import dayjs from 'dayjs';
import { toDay } from '../../records/day';

type ServerDay = string | number | null | undefined;

/** A calendar day of the server's, alike in every time zone: "15/02/2026". */
export const calendarDay = (date: ServerDay): string =>
  toDay(date) ? dayjs(toDay(date)).format('DD/MM/YYYY') : '';

@Pipe({ name: 'calendarDay' })
export class CalendarDayPipe implements PipeTransform {
  readonly transform = calendarDay;
}
