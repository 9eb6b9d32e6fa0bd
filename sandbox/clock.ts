/** All functions in this file use the company's time zone, even if the computer has another one. */
export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;
/** The company's time zone is three hours behind UTC. */
export const UTC_OFFSET_MS = 3 * HOUR_MS;

/** Returns midnight in the company's time zone, as a timestamp: today's by default, yesterday's if `days` is -1. */
export const getDayStart = (days = 0, at = Date.now()): number =>
  Math.floor((at - UTC_OFFSET_MS) / DAY_MS) * DAY_MS + UTC_OFFSET_MS + days * DAY_MS;

/** Returns the day of a timestamp as "YYYY-MM-DD". */
export const toDay = (instant = Date.now()): string =>
  new Date(instant - UTC_OFFSET_MS).toISOString().slice(0, 10);
export const toYear = (instant?: number): number => Number(toDay(instant).slice(0, 4));
/** Returns 0 for January, like JavaScript's `Date`. */
export const toMonth = (instant?: number): number => Number(toDay(instant).slice(5, 7)) - 1;
