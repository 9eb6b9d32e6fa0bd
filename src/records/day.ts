import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';

dayjs.extend(utc);

/** The calendar day that a server's date stands for, "YYYY-MM-DD", alike in every time zone. */
export const toDay = (date?: string | number | null): string =>
  date ? dayjs.utc(date).format('YYYY-MM-DD') : '';

/** A calendar day as the server takes it. */
export const toServerDay = (day: string): string | null => (day ? `${day}T00:00:00-03:00` : null);

/** A server's moment as date fields with an hour hold it, and as the server takes it back. */
export const toMoment = (date?: string | number | null): string => (date ? dayjs(date).format() : '');

/** Today as this device's calendar has it. */
export const today = (): string => dayjs().format('YYYY-MM-DD');
