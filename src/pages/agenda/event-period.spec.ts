import { expect, it } from 'vitest';
import {
  getEventEndForNewStart,
  getEventStartDayAndMonth,
  isAllDayOrStartsOn,
  isOnlyStartCorrected,
  spansSeveralDays,
  toAllDayOrTimedPeriod,
  toDisplayedEventDate,
  toEventPeriodForServer,
} from './event-period';

it('an all-day event keeps its date when the server returns the start time in UTC', () => {
  const { startDate } = toEventPeriodForServer({ startDate: '2026-12-31', endDate: '2026-12-31' }, true);
  expect(startDate).toBe('2026-12-31T00:00:00-03:00');
  expect(toDisplayedEventDate({ id: 1, dayEvent: true }, new Date(startDate).toISOString())).toBe(
    '2026-12-31',
  );
});

it.each([
  ['two hours', false, '2026-12-25T10:00:00', '2026-12-25T12:00:00', false],
  ['a whole day', true, '2026-12-25T00:00:00-03:00', '2026-12-25T00:00:00-03:00', false],
  ['two whole days', true, '2026-12-25T00:00:00-03:00', '2026-12-26T00:00:00-03:00', true],
])(
  'an event of %s displays an end date only if it ends on another day',
  (_, dayEvent, startDateString, endDateString, isLater) => {
    expect(spansSeveralDays({ id: 1, dayEvent, startDateString, endDateString })).toBe(isLater);
  },
);

it('an event displays its start date in the time zone of the device', () => {
  const words = { startDayString: '24', startMonthString: 'DEZ' };
  const at = (startDateString: string, dayEvent = false) =>
    getEventStartDayAndMonth({ id: 1, dayEvent, startDateString, ...words });
  // Without a time zone, the start is in the local time of the device.
  expect(at('2026-12-24T09:00:00')).toEqual({ day: '24', month: 'DEZ' });
  expect(at('2026-12-25T09:00:00').day).toBe('25');
  expect(at('2026-12-24T03:00:00Z', true)).toEqual({ day: '24', month: 'DEZ' });
});

it('an event that started yesterday evening does not count as starting today', () => {
  const event = { id: 1, startDateString: '2026-12-24T22:00:00' };
  expect(isAllDayOrStartsOn('2026-12-25', event)).toBe(false);
  expect(isAllDayOrStartsOn('2026-12-25', { ...event, dayEvent: true })).toBe(true);
  expect(isAllDayOrStartsOn('2026-12-24', event)).toBe(true);
});

it('an event keeps its dates and times when the user turns "all day" on and off', () => {
  const clocks = { startDate: '2026-03-01T23:45:00', endDate: '2026-03-02T00:15:00' };
  const days = { startDate: '2026-12-30', endDate: '2026-12-30' };
  const hours = toAllDayOrTimedPeriod(days, false, clocks);
  expect([hours.startDate, hours.endDate].map((date) => date.slice(0, 16))).toEqual([
    '2026-12-30T23:45',
    '2026-12-31T00:15',
  ]);
  expect(toAllDayOrTimedPeriod(hours, true, clocks)).toEqual({
    startDate: '2026-12-30',
    endDate: '2026-12-31',
  });
  const wrongDays = { startDate: '2026-12-30', endDate: '2026-12-29' };
  expect(toAllDayOrTimedPeriod(wrongDays, false, clocks).endDate).toContain('2026-12-29');
});

it.each([
  ['lasts as many days as before', true, '2026-05-09', '2026-05-11', '2026-05-02', '2026-05-04'],
  [
    'lasts as many hours as before',
    false,
    '2026-05-02T09:00',
    '2026-05-02T10:30',
    '2026-05-02T23:00',
    '2026-05-03T00:30',
  ],
  [
    'lasts at least 30 minutes',
    false,
    '2026-05-02T09:00',
    '2026-05-02T09:00',
    '2026-05-03T09:00',
    '2026-05-03T09:30',
  ],
])('if its start changes, an event %s', (_, dayEvent, startDate, endDate, newStart, newEnd) => {
  expect(getEventEndForNewStart({ startDate, endDate }, newStart, dayEvent)).toContain(newEnd);
});

it.each([
  [true, 'a later hour before the end', '2026-05-02T10:00', '2026-05-02T12:00', '2026-05-02T11:30'],
  [true, 'an earlier hour', '2026-05-02T10:00', '2026-05-02T12:00', '2026-05-02T08:30'],
  [false, 'the hour at which the event ends', '2026-05-02T10:00', '2026-05-02T12:00', '2026-05-02T12:00'],
  [false, 'a much earlier hour', '2026-05-02T14:00', '2026-05-02T16:00', '2026-05-02T09:00'],
  [false, 'another night', '2026-05-02T22:00', '2026-05-03T02:00', '2026-05-01T22:00'],
  [true, 'the last day', '2026-05-02', '2026-05-04', '2026-05-04'],
  [false, 'another month', '2026-05-02', '2026-05-04', '2026-04-02'],
  [false, 'the next day, for an event of one day', '2026-05-02', '2026-05-02', '2026-05-03'],
])(
  'isOnlyStartCorrected returns %s if the new start is %s',
  (isCorrected, _, startDate, endDate, newStart) => {
    expect(isOnlyStartCorrected({ startDate, endDate }, newStart, startDate.length === 10)).toBe(isCorrected);
  },
);
