import dayjs from 'dayjs';
import { toServerDateFormat } from '../../records/day';

const monthNames = ['jan', 'fev', 'mar', 'abr', 'mai', 'jun', 'jul', 'ago', 'set', 'out', 'nov', 'dez'];

/** Returns the number of the month for a caption such as "Janeiro/2027" or "01/2027". */
function readMonthNumber(monthAndYear: string): number {
  const [name] = monthAndYear.split('/');
  return Number(name) || monthNames.indexOf(name.trim().slice(0, 3).toLowerCase()) + 1;
}

/**
 * Returns the date of a time card row in the format "YYYY-MM-DD". Rows contain no year. In the time card of January,
 * days in December belong to the previous year.
 */
export function parseTimeCardRowDate(dayAndMonth: string, monthAndYear: string): string {
  const [day, month] = dayAndMonth.split(' ')[0].split('/').map(Number);
  const cardMonth = readMonthNumber(monthAndYear);
  const monthDifference = cardMonth ? month - cardMonth : 0;
  const year = Number(monthAndYear.split('/')[1]) + (monthDifference > 6 ? -1 : monthDifference < -6 ? 1 : 0);
  return [year, month, day].map((part) => String(part).padStart(2, '0')).join('-');
}

export const formatInDeviceTimeZone = (timestamp?: string | number | null, format = 'DD/MM/YYYY'): string =>
  timestamp ? dayjs(timestamp).format(format) : '';

/** Returns noon in the server's time zone, so that the timestamp falls on the same day in other time zones. */
export const toNoonTimestamp = (day: string): number =>
  dayjs(toServerDateFormat(day)).add(12, 'hour').valueOf();
