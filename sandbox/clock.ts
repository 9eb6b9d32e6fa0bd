/** The company's clock and calendar, whatever the machine's. */
export const HOUR = 3_600_000;
export const DAY = 24 * HOUR;
/** How far the company's clocks are behind UTC. */
export const OFFSET = 3 * HOUR;

/** When a day of the company begins: today, or the one so many days later. */
export const dayStart = (days = 0, at = Date.now()): number =>
  Math.floor((at - OFFSET) / DAY) * DAY + OFFSET + days * DAY;

/** The day of an instant, "YYYY-MM-DD". */
export const toDay = (instant = Date.now()): string => new Date(instant - OFFSET).toISOString().slice(0, 10);
export const toYear = (instant?: number): number => Number(toDay(instant).slice(0, 4));
/** From 0 on, as dates count them. */
export const toMonth = (instant?: number): number => Number(toDay(instant).slice(5, 7)) - 1;
