import dayjs from 'dayjs';
import { toDateFieldValue, toServerDateFormat, toYearMonthDay } from '../../records/day';
import type { EventTO } from './records';

/** The start and end of an event: dates such as "2026-12-31" for an all-day event, date-times for any other event. */
export interface EventPeriod {
  startDate: string;
  endDate: string;
}

/** Returns a date for an all-day event, or a date-time in the device's time zone for any other event. */
export const toDisplayedEventDate = ({ dayEvent }: EventTO, date?: string): string =>
  dayEvent ? toYearMonthDay(date) : toDateFieldValue(date);

export const spansSeveralDays = (event: EventTO): boolean =>
  !!event.endDateString &&
  !dayjs(toDisplayedEventDate(event, event.endDateString)).isSame(
    toDisplayedEventDate(event, event.startDateString),
    'day',
  );

/** Returns the day and month on which the event starts in the device's time zone. */
export function getEventStartDayAndMonth(event: EventTO): { day?: string; month?: string } {
  const { startDateString, startDayString: day, startMonthString: month } = event;
  const start = dayjs(toDisplayedEventDate(event, startDateString) || null);
  if (!start.isValid() || Number(day) === start.date()) return { day, month };
  // The server's month names are always in Portuguese, so this month name must be in Portuguese, too.
  return { day: start.format('DD'), month: start.locale('pt-br').format('MMM').toUpperCase() };
}

/** Returns true for all-day events, and for events that start on the given day in the device's time zone. */
export const isAllDayOrStartsOn = (day: string, { dayEvent, startDateString }: EventTO): boolean =>
  dayEvent || !startDateString || dayjs(startDateString).isSame(day, 'day');

/**
 * Converts the start and end when the user turns "all day" on or off. When it is turned off, the event gets the times
 * of day from `clockTimes`.
 */
export function toAllDayOrTimedPeriod(
  { startDate, endDate }: EventPeriod,
  isDayEvent: boolean,
  clockTimes: EventPeriod,
): EventPeriod {
  // An empty date stays empty instead of becoming "Invalid Date".
  const toCalendarDay = (date: string) => date && dayjs(date).format('YYYY-MM-DD');
  if (isDayEvent) return { startDate: toCalendarDay(startDate), endDate: toCalendarDay(endDate) };
  const toDateTime = (date: string, clockTime: string) =>
    date && dayjs(`${toCalendarDay(date)}T${dayjs(clockTime || undefined).format('HH:mm')}`).format();
  const start = toDateTime(startDate, clockTimes.startDate);
  const end = toDateTime(endDate, clockTimes.endDate);
  const isPastMidnight = !!start && dayjs(end).isSame(start, 'day') && dayjs(end).isBefore(start);
  return { startDate: start, endDate: isPastMidnight ? dayjs(end).add(1, 'day').format() : end };
}

/** Returns the event's end after the user has changed the start. The event lasts as long as before. */
export function getEventEndForNewStart(
  { startDate, endDate }: EventPeriod,
  newStartDate: string,
  dayEvent: boolean,
): string {
  if (!endDate) return endDate;
  const [unit, shortest, format] = dayEvent
    ? (['day', 0, 'YYYY-MM-DD'] as const)
    : (['minute', 30, undefined] as const);
  const duration = Math.max(shortest, dayjs(endDate).diff(startDate, unit) || 0);
  return dayjs(newStartDate).add(duration, unit).format(format);
}

/**
 * Returns true if the new start is closer to the old start than the event is long. The user has then probably corrected
 * only the start, and the event ends when it did before. Otherwise, the user has moved the event.
 */
export function isOnlyStartCorrected(
  { startDate, endDate }: EventPeriod,
  newStartDate: string,
  dayEvent: boolean,
): boolean {
  // An all-day event ends at the end of its last day.
  const end = dayEvent ? dayjs(endDate).add(1, 'day') : dayjs(endDate);
  return Math.abs(dayjs(newStartDate).diff(startDate)) < end.diff(startDate);
}

export const toEventPeriodForServer = (
  { startDate, endDate }: EventPeriod,
  dayEvent: boolean,
): EventPeriod => {
  const toServerDate = (date: string) =>
    dayEvent ? (toServerDateFormat(date) ?? '') : dayjs(date).startOf('minute').format();
  return { startDate: toServerDate(startDate), endDate: toServerDate(endDate) };
};
