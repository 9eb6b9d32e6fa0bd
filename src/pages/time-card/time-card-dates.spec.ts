import { expect, it } from 'vitest';
import { parseTimeCardRowDate } from './time-card-dates';

it.each([
  ['05/12 Sáb', 'Dezembro/2026', '2026-12-05'],
  ['31/01', '01/2027', '2027-01-31'],
  ['28/12 Seg', 'Janeiro/2027', '2026-12-28'],
  ['02/01 Sáb', 'Dezembro/2026', '2027-01-02'],
  ['02/05', 'Período 5/2026', '2026-05-02'],
])('the row %s in the time card of %s has the date %s', (row, caption, day) => {
  expect(parseTimeCardRowDate(row, caption)).toBe(day);
});
