/** Times and dates in the company's time zone, whatever the computer's. */
export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;
/** The company's time zone is three hours behind UTC. */
export const UTC_OFFSET_MS = 3 * HOUR_MS;

/** The start of today in the company's time zone, moved by a number of days. */
export const getDayStart = (days = 0, at = Date.now()): number =>
  Math.floor((at - UTC_OFFSET_MS) / DAY_MS) * DAY_MS + UTC_OFFSET_MS + days * DAY_MS;

/** The day of a timestamp, "YYYY-MM-DD". */
export const toDay = (instant = Date.now()): string =>
  new Date(instant - UTC_OFFSET_MS).toISOString().slice(0, 10);
export const toYear = (instant?: number): number => Number(toDay(instant).slice(0, 4));
/** January is 0, as in JavaScript's `Date`. */
export const toMonth = (instant?: number): number => Number(toDay(instant).slice(5, 7)) - 1;
