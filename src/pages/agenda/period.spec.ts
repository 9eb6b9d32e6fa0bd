import { expect, it } from 'vitest';
import {
  dayBlock,
  endsLater,
  followStart,
  periodForServer,
  shownDate,
  startsOn,
  switchHours,
} from './period';

it('shows a whole day as the same day in every time zone, in whatever form the server keeps it', () => {
  const { startDate } = periodForServer({ startDate: '2026-12-31', endDate: '2026-12-31' }, true);
  expect(startDate).toBe('2026-12-31T00:00:00-03:00');
  expect(shownDate({ id: 1, dayEvent: true }, new Date(startDate).toISOString())).toBe('2026-12-31');
});

it.each([
  ['two hours', false, '2026-12-25T10:00:00', '2026-12-25T12:00:00', false],
  ['a whole day', true, '2026-12-25T00:00:00-03:00', '2026-12-25T00:00:00-03:00', false],
  ['two whole days', true, '2026-12-25T00:00:00-03:00', '2026-12-26T00:00:00-03:00', true],
])('%s: whether it ends on another day', (_, dayEvent, startDateString, endDateString, isLater) => {
  expect(endsLater({ id: 1, dayEvent, startDateString, endDateString })).toBe(isLater);
});

it('names the day of this device where it is another one than in the company', () => {
  const words = { startDayString: '24', startMonthString: 'DEZ' };
  const at = (startDateString: string, dayEvent = false) =>
    dayBlock({ id: 1, dayEvent, startDateString, ...words });
  // Without a time zone it is this device's.
  expect(at('2026-12-24T09:00:00')).toEqual({ day: '24', month: 'DEZ' });
  expect(at('2026-12-25T09:00:00').day).toBe('25');
  expect(at('2026-12-24T03:00:00Z', true)).toEqual({ day: '24', month: 'DEZ' });
});

it('tells an hour of today from the same one last night; whole days go on', () => {
  const event = { id: 1, startDateString: '2026-12-24T22:00:00' };
  expect(startsOn('2026-12-25', event)).toBe(false);
  expect(startsOn('2026-12-25', { ...event, dayEvent: true })).toBe(true);
  expect(startsOn('2026-12-24', event)).toBe(true);
});

it('keeps days and clock times when an event changes between whole days and hours', () => {
  const clocks = { startDate: '2026-03-01T23:45:00', endDate: '2026-03-02T00:15:00' };
  const days = { startDate: '2026-12-30', endDate: '2026-12-30' };
  const hours = switchHours(days, false, clocks);
  expect([hours.startDate, hours.endDate].map((date) => date.slice(0, 16))).toEqual([
    '2026-12-30T23:45',
    '2026-12-31T00:15',
  ]);
  expect(switchHours(hours, true, clocks)).toEqual({ startDate: '2026-12-30', endDate: '2026-12-31' });
});

it('moves an end only when the start has overtaken it', () => {
  expect(followStart({ startDate: '2026-05-03', endDate: '2026-05-02' }, true)).toBe('2026-05-03');
  expect(followStart({ startDate: '2026-05-01', endDate: '2026-05-02' }, true)).toBe('2026-05-02');
  const end = followStart({ startDate: '2026-05-03T23:50:00', endDate: '2026-05-03T10:00:00' }, false);
  expect(end).toContain('2026-05-04T00:20');
});
