import dayjs, { type Dayjs } from 'dayjs';
import { removeAccentsAndCase } from '../../type-ahead';

/** The first and last day that a date field accepts, "YYYY-MM-DD". */
export interface DayRange {
  first: string;
  last: string;
}

/** The first three letters of each month in Portuguese, Spanish and English. */
const MONTH_ABBREVIATIONS =
  'jan ene,fev feb,mar,abr apr,mai may,jun,jul,ago aug,set sep,out oct,nov,dez dec dic'.split(',');

/** The years that a user can type. */
const ALLOWED_YEARS = Array.from({ length: 200 }, (_, index) => `${1900 + index}`);

/**
 * Matches days such as "12/3/1964", "12 de março de 1964" or "12 mar". `TYPED_DAY_WITHOUT_SEPARATORS_PATTERN` matches
 * days without separators, such as "12031964".
 */
const TYPED_DAY_PATTERN =
  /^(\d\d?)(?:[\s/.,-]+|\s+de\s+)(\d\d?|[a-z]{3,})(?:(?:[\s/.,-]+|\s+de\s+)(\d\d|\d{4}))?$/;
const TYPED_DAY_WITHOUT_SEPARATORS_PATTERN = /^(\d\d)(\d\d)(\d\d|\d{4})?$/;

/** Matches hours such as "14:30", "14h30", "1430", "14h" or "14". */
const TYPED_HOUR_PATTERN = /^(\d\d?)(?:[:.h]?(\d\d)|h)?$/;

/**
 * Converts a typed day to "YYYY-MM-DD". Returns undefined if the text is not a day within the range.
 *
 * If the year is missing, the day closest to `referenceDate` is used. If the year has two digits, it is between 1950
 * and 2049 unless the range excludes that year.
 */
export function readTypedDay(
  text: string,
  { first, last }: DayRange,
  referenceDate: Dayjs,
): string | undefined {
  const typed = removeAccentsAndCase(text).trim();
  const [, day, month, year = ''] =
    TYPED_DAY_PATTERN.exec(typed) ?? TYPED_DAY_WITHOUT_SEPARATORS_PATTERN.exec(typed) ?? [];
  if (!day) return undefined;
  const monthByName =
    MONTH_ABBREVIATIONS.findIndex((names) => names.split(' ').includes(month.slice(0, 3))) + 1;
  const monthAndDay = [monthByName || month, day].map((part) => `${part}`.padStart(2, '0')).join('-');
  const expected = year ? dayjs('2000-01-01') : referenceDate.startOf('day');
  const distance = (date: string) => Math.abs(expected.diff(date));
  return (
    ALLOWED_YEARS.filter((each) => each.endsWith(year))
      .map((each) => `${each}-${monthAndDay}`)
      // JavaScript reads 31 February as a day in March, so such days are removed.
      .filter((date) => dayjs(date).format('YYYY-MM-DD') === date && date >= first && date <= last)
      .sort((one, other) => distance(one) - distance(other))
      .at(0)
  );
}

/** Converts a typed hour to "HH:mm". */
export function readTypedHour(text: string): string | undefined {
  const [, hour, minute = '00'] = TYPED_HOUR_PATTERN.exec(text.trim().toLowerCase()) ?? [];
  return hour && Number(hour) < 24 && Number(minute) < 60 ? `${hour.padStart(2, '0')}:${minute}` : undefined;
}

/** Reads a typed day with its hour. If the hour is missing, the hour of `referenceDate` is used. */
export function readTypedDayAndHour(text: string, range: DayRange, referenceDate: Dayjs): Dayjs | undefined {
  const wholeDay = readTypedDay(text, range, referenceDate);
  const [, date = '', time = ''] = /^(.+?)[\s,]+(\S+)$/.exec(text.trim()) ?? [];
  const day = wholeDay ?? readTypedDay(date, range, referenceDate);
  const hour = wholeDay ? referenceDate.format('HH:mm') : readTypedHour(time);
  return day && hour ? dayjs(`${day}T${hour}`) : undefined;
}
