/** Times and dates in the company's time zone, whatever the computer's. */
export const HOUR = 3_600_000;
export const DAY = 24 * HOUR;
/** The company's time zone is three hours behind UTC. */
export const OFFSET = 3 * HOUR;

/** The start of today in the company's time zone, moved by a number of days. */
export const dayStart = (days = 0, at = Date.now()): number =>
  Math.floor((at - OFFSET) / DAY) * DAY + OFFSET + days * DAY;

/** The day of a timestamp, "YYYY-MM-DD". */
export const toDay = (instant = Date.now()): string => new Date(instant - OFFSET).toISOString().slice(0, 10);
export const toYear = (instant?: number): number => Number(toDay(instant).slice(0, 4));
/** January is 0, as in JavaScript's `Date`. */
export const toMonth = (instant?: number): number => Number(toDay(instant).slice(5, 7)) - 1;
