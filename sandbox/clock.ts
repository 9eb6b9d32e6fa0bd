/** All functions in this file use the company's time zone, even if the computer has another one. */

export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;
export const COMPANY_TIME_BEHIND_UTC_MS = 3 * HOUR_MS;

/** Returns the timestamp at which a day begins in the company's time zone. If `dayOffset` is -1, that is yesterday. */
export const getDayStart = (dayOffset = 0, timestamp = Date.now()): number =>
  Math.floor((timestamp - COMPANY_TIME_BEHIND_UTC_MS) / DAY_MS) * DAY_MS +
  COMPANY_TIME_BEHIND_UTC_MS +
  dayOffset * DAY_MS;

/** Returns the day of a timestamp as "YYYY-MM-DD". */
export const toIsoDateInCompanyTime = (timestamp = Date.now()): string =>
  new Date(timestamp - COMPANY_TIME_BEHIND_UTC_MS).toISOString().slice(0, 10);
export const getYearInCompanyTime = (timestamp?: number): number =>
  Number(toIsoDateInCompanyTime(timestamp).slice(0, 4));
/** Returns 0 for January, like JavaScript's `Date`. */
export const getMonthIndexInCompanyTime = (timestamp?: number): number =>
  Number(toIsoDateInCompanyTime(timestamp).slice(5, 7)) - 1;
