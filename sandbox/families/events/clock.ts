export const HOUR = 3_600_000;
export const DAY = 24 * HOUR;
/** How far the company's clocks are behind UTC. */
export const OFFSET = 3 * HOUR;

/** When a day of the company begins: today, or the one so many days later. */
export const dayStart = (days = 0, at = Date.now()): number =>
  Math.floor((at - OFFSET) / DAY) * DAY + OFFSET + days * DAY;
