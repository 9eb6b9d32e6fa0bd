import dayjs, { type Dayjs } from 'dayjs';
import { removeAccentsAndCase } from '../../type-ahead';

/** What a date field accepts. */
export interface DateLimits {
  /** The first allowed day, "YYYY-MM-DD". */
  first: string;
  /** The last allowed day, "YYYY-MM-DD". */
  last: string;
  /** True if the month may come before the day, as in "12/20/1964". If both orders are possible, the day comes first. */
  allowsMonthFirst?: boolean;
}

/** The date that the user has typed, or the reason why the text is not an allowed date. */
export type TypedDate =
  | { value: string; problem?: undefined }
  | { value?: undefined; problem: 'unreadable' | 'nonexistent' | 'outOfRange' };

/** The first three letters of each month in Portuguese, Spanish and English. */
const MONTH_ABBREVIATIONS =
  'jan ene,fev feb,mar,abr apr,mai may,jun,jul,ago aug,set sep,out oct,nov,dez dec dic'.split(',');

/** The years that a user can mean by two digits, or by a date without a year. */
const POSSIBLE_YEARS = Array.from({ length: 200 }, (_, index) => `${1900 + index}`);

/** The separators between day, month and year, as in "12/3/1964", "Mar 12, 1964" or "12 de março de 1964". */
const SEPARATORS_PATTERN = /[\s/.,-]+(?:de\s+)?/g;

/** Typed days, with a space for each separator. */
const TYPED_DAY_PATTERNS = [
  /^(?<day>\d\d?) (?<month>\d\d?|[a-z]{3,})(?: (?<year>\d\d|\d{4}))?$/,
  /^(?<day>\d\d)(?<month>\d\d)(?<year>\d\d|\d{4})?$/,
  /^(?<month>[a-z]{3,}) (?<day>\d\d?)(?: (?<year>\d{4}))?$/,
  /^(?<year>\d{4}) (?<month>\d\d?) (?<day>\d\d?)$/,
];

/** Matches hours such as "14:30", "14h30", "1430", "14:30h", "14h", "14hs", "às 14h" or "14". */
const TYPED_HOUR_PATTERN = /^(?:[àa]s\s+)?(\d\d?)(?:[:.h]?(\d\d))?(?:hs?)?$/;

/** Lists the days with this day and month, "YYYY-MM-DD". The year may be incomplete. */
function listExistingDays(year: string, month: number, day: number): string[] {
  const monthAndDay = [month, day].map((part) => `${part}`.padStart(2, '0')).join('-');
  const years = year.length === 4 ? [year] : POSSIBLE_YEARS.filter((each) => each.endsWith(year));
  // JavaScript reads 31 February as a day in March, so such days are removed.
  return years
    .map((each) => `${each}-${monthAndDay}`)
    .filter((date) => dayjs(date).format('YYYY-MM-DD') === date);
}

/**
 * Converts a typed day to "YYYY-MM-DD".
 *
 * If the year is missing, the day closest to `referenceDate` is used. If the year has two digits, it is between 1950
 * and 2049 unless the limits exclude that year.
 */
export function readTypedDay(text: string, limits: DateLimits, referenceDate: Dayjs): TypedDate {
  const typed = removeAccentsAndCase(text).replace(SEPARATORS_PATTERN, ' ').trim();
  const parts = TYPED_DAY_PATTERNS.map((pattern) => pattern.exec(typed)?.groups).find(Boolean);
  if (!parts) return { problem: 'unreadable' };
  const { year = '' } = parts;
  const monthByName = MONTH_ABBREVIATIONS.findIndex((names) =>
    names.split(' ').includes(parts.month.slice(0, 3)),
  );
  const [day, month] = [Number(parts.day), monthByName + 1 || Number(parts.month)];
  if (!month) return { problem: 'unreadable' };
  const dayFirst = listExistingDays(year, month, day);
  const existing =
    dayFirst.length || !limits.allowsMonthFirst ? dayFirst : listExistingDays(year, day, month);
  if (!existing.length) return { problem: 'nonexistent' };
  const expected = year ? dayjs('2000-01-01') : referenceDate.startOf('day');
  const distance = (date: string) => Math.abs(expected.diff(date));
  const value = existing
    .filter((date) => date >= limits.first && date <= limits.last)
    .sort((one, other) => distance(one) - distance(other))
    .at(0);
  return value ? { value } : { problem: 'outOfRange' };
}

/** Converts a typed hour to "HH:mm". */
export function readTypedHour(text: string): string | undefined {
  const [, hour, minute = '00'] = TYPED_HOUR_PATTERN.exec(text.trim().toLowerCase()) ?? [];
  return hour && Number(hour) < 24 && Number(minute) < 60 ? `${hour.padStart(2, '0')}:${minute}` : undefined;
}

/**
 * Converts a typed day with its hour to ISO 8601. If the hour or the day is missing, it is taken from `referenceDate`. An
 * hour without a day must contain ":" or "h".
 */
export function readTypedDayAndHour(text: string, limits: DateLimits, referenceDate: Dayjs): TypedDate {
  if (/[:h]/i.test(text) && readTypedHour(text))
    return readTypedDayAndHour(`${referenceDate.format('YYYY-MM-DD')} ${text}`, limits, referenceDate);
  const wholeText = readTypedDay(text, limits, referenceDate);
  const [, dayText = '', hourText = ''] = /^(.+?)[\s,]+(?:[àa]s\s+)?(\S+)$/i.exec(text.trim()) ?? [];
  const dayBeforeHour = readTypedDay(dayText, limits, referenceDate);
  const typedHour = readTypedHour(hourText);
  // "15 jan 2030" is a day in the year 2030, but "15/1 2030" is 20:30 on the 15th of January.
  const endsWithYear =
    wholeText.problem !== 'unreadable' && /^(19|20)\d\d$/.test(hourText) && !/^[\d/.-]+$/.test(dayText);
  const hasHour = typedHour && dayBeforeHour.problem !== 'unreadable' && !endsWithYear;
  const day = hasHour ? dayBeforeHour : wholeText;
  const hour = hasHour ? typedHour : referenceDate.format('HH:mm');
  return day.value ? { value: dayjs(`${day.value}T${hour}`).format() } : day;
}
