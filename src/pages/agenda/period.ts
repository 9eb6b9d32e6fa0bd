import dayjs from 'dayjs';
import { toDay, toMoment, toServerDay } from '../../records/day';
import type { EventTO } from './records';

/** The start and end of an event in its form: calendar days "YYYY-MM-DD" for whole-day events, otherwise date-times. */
export interface EventPeriod {
  startDate: string;
  endDate: string;
}

/** Returns the date to display: the same calendar day in every time zone for whole-day events, otherwise local time. */
export const toDisplayDate = ({ dayEvent }: EventTO, date?: string): string =>
  dayEvent ? toDay(date) : toMoment(date);

export const endsOnAnotherDay = (event: EventTO): boolean =>
  !!event.endDateString &&
  !dayjs(toDisplayDate(event, event.endDateString)).isSame(
    toDisplayDate(event, event.startDateString),
    'day',
  );

/**
 * Returns the day and month of the start. The server's texts are used, unless the start is on another day in the time
 * zone of the device.
 */
export function getStartDayAndMonth(event: EventTO): { day?: string; month?: string } {
  const { startDateString, startDayString: day, startMonthString: month } = event;
  const start = dayjs(toDisplayDate(event, startDateString) || null);
  if (!start.isValid() || Number(day) === start.date()) return { day, month };
  // The server sends Portuguese month names in every language, so this one is Portuguese, too.
  return { day: start.format('DD'), month: start.locale('pt-br').format('MMM').toUpperCase() };
}

/**
 * True if today's list can leave out the date of the event. An event with clock times may have started last night, or
 * may start tomorrow in the time zone of the device.
 */
export const countsAsToday = (today: string, { dayEvent, startDateString }: EventTO): boolean =>
  dayEvent || !startDateString || dayjs(startDateString).isSame(today, 'day');

/** Converts a period to whole days, or from whole days to date-times with the clock times of `clocks`. */
export function convertPeriod(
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
  const isPastMidnight = !!start && !!end && dayjs(end).isBefore(start);
  return { startDate: start, endDate: isPastMidnight ? dayjs(end).add(1, 'day').format() : end };
}

/** Returns the end of the event for a new start. Only an end before the start changes. */
export function getEndForNewStart({ startDate, endDate }: EventPeriod, dayEvent: boolean): string {
  if (!dayjs(endDate).isBefore(startDate)) return endDate;
  return dayEvent ? startDate : dayjs(startDate).add(30, 'minute').format();
}

export const toServerPeriod = ({ startDate, endDate }: EventPeriod, dayEvent: boolean): EventPeriod => {
  const toServerDate = (date: string) =>
    dayEvent ? (toServerDay(date) ?? '') : dayjs(date).startOf('minute').format();
  return { startDate: toServerDate(startDate), endDate: toServerDate(endDate) };
};
