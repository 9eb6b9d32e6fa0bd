import dayjs from 'dayjs';
import { toDay, toMoment, toServerDay } from '../../records/day';
import type { EventTO } from './records';

/** When an event is, as its form holds it: calendar days "YYYY-MM-DD" for whole days, else moments. */
export interface Period {
  startDate: string;
  endDate: string;
}

/** The date to show: a whole day is the same day everywhere, an hour is that of this device's clock. */
export const shownDate = ({ dayEvent }: EventTO, date?: string): string =>
  dayEvent ? toDay(date) : toMoment(date);

/** Whether it ends on another day than it begins. */
export const endsLater = (event: EventTO): boolean =>
  !!event.endDateString &&
  !dayjs(shownDate(event, event.endDateString)).isSame(shownDate(event, event.startDateString), 'day');

/** The day and month of the start. The server's words hold unless it is another day here than in the company. */
export function dayBlock(event: EventTO): { day?: string; month?: string } {
  const { startDateString, startDayString: day, startMonthString: month } = event;
  const start = dayjs(shownDate(event, startDateString) || null);
  if (!start.isValid() || Number(day) === start.date()) return { day, month };
  // The server's months are Portuguese in every language.
  return { day: start.format('DD'), month: start.locale('pt-br').format('MMM').toUpperCase() };
}

/** Whether "today" says it all: an hour may also be last night's, or tomorrow's in this time zone. */
export const startsOn = (today: string, { dayEvent, startDateString }: EventTO): boolean =>
  dayEvent || !startDateString || dayjs(startDateString).isSame(today, 'day');

/** The other way to say when: whole days get hours, from the clock times given, and hours lose them. */
export function switchHours({ startDate, endDate }: Period, toDays: boolean, clocks: Period): Period {
  // An emptied date stays empty.
  const day = (date: string) => date && dayjs(date).format('YYYY-MM-DD');
  if (toDays) return { startDate: day(startDate), endDate: day(endDate) };
  const at = (date: string, clock: string) =>
    date && dayjs(`${day(date)}T${dayjs(clock || undefined).format('HH:mm')}`).format();
  const start = at(startDate, clocks.startDate);
  const end = at(endDate, clocks.endDate);
  const isPastMidnight = !!start && !!end && dayjs(end).isBefore(start);
  return { startDate: start, endDate: isPastMidnight ? dayjs(end).add(1, 'day').format() : end };
}

/** An end that the new start has overtaken goes along with it. */
export function followStart({ startDate, endDate }: Period, dayEvent: boolean): string {
  if (!dayjs(endDate).isBefore(startDate)) return endDate;
  return dayEvent ? startDate : dayjs(startDate).add(30, 'minute').format();
}

export const periodForServer = ({ startDate, endDate }: Period, dayEvent: boolean): Period => {
  const write = (date: string) =>
    dayEvent ? (toServerDay(date) ?? '') : dayjs(date).startOf('minute').format();
  return { startDate: write(startDate), endDate: write(endDate) };
};
