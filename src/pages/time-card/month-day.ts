import dayjs from 'dayjs';
import { toServerDay } from '../../records/day';

const months = ['jan', 'fev', 'mar', 'abr', 'mai', 'jun', 'jul', 'ago', 'set', 'out', 'nov', 'dez'];

/** The number of the month that a caption such as "Janeiro/2027" or "01/2027" names. */
function monthOf(caption: string): number {
  const [name] = caption.split('/');
  return Number(name) || months.indexOf(name.trim().slice(0, 3).toLowerCase()) + 1;
}

/**
 * The day that a row of the time card stands for, "YYYY-MM-DD". Rows name no year, and a card may begin in the month
 * before its own: the last days of December then stand in January's.
 */
export function dayOfRow(row: string, caption: string): string {
  const [day, month] = row.split(' ')[0].split('/').map(Number);
  const own = monthOf(caption);
  const distance = own ? month - own : 0;
  const year = Number(caption.split('/')[1]) + (distance > 6 ? -1 : distance < -6 ? 1 : 0);
  return [year, month, day].map((part) => String(part).padStart(2, '0')).join('-');
}

/** When something happened, as the device's calendar has it. */
export const momentText = (moment?: string | number | null, format = 'DD/MM/YYYY'): string =>
  moment ? dayjs(moment).format(format) : '';

/** The day's noon at the company's: the same day wherever it is read. */
export const instantOf = (day: string): number => dayjs(toServerDay(day)).add(12, 'hour').valueOf();
