import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';

dayjs.extend(utc);

/** Converts a server's date to a calendar day, "YYYY-MM-DD". The result is the same in every time zone. */
export const toYearMonthDay = (serverDate?: string | number | null): string =>
  serverDate ? dayjs.utc(serverDate).format('YYYY-MM-DD') : '';

/** The server expects a day as midnight in Brazil, whatever the time zone of the device. */
export const toServerDateFormat = (calendarDay: string): string | null =>
  calendarDay ? `${calendarDay}T00:00:00-03:00` : null;

/** Converts a date and time from the server to the value of a date field. The server also accepts this format. */
export const toDateFieldValue = (serverDate?: string | number | null): string =>
  serverDate ? dayjs(serverDate).format() : '';

/** The current day in the device's time zone. */
export const getToday = (): string => dayjs().format('YYYY-MM-DD');
