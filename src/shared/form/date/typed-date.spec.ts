import 'dayjs/locale/en-gb';
import 'dayjs/locale/es';
import 'dayjs/locale/pt-br';
import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import { readTypedDay, readTypedDayAndHour, readTypedHour } from './typed-date';

const any = { first: '1900-01-01', last: '2099-12-31' };
const past = { first: '1900-01-01', last: '2026-12-29' };
const future = { first: '2026-12-29', last: '2099-12-31' };
const english = { ...any, allowsMonthFirst: true };
const TODAY = dayjs('2026-12-29T09:15');

it.each([
  ['12/3/1964', any, '1964-03-12'],
  ['12.03.1964', any, '1964-03-12'],
  ['12-3-64', past, '1964-03-12'],
  ['12031964', any, '1964-03-12'],
  ['12/3/64', any, '1964-03-12'],
  ['12/3/31', any, '2031-03-12'],
  ['12/3/31', past, '1931-03-12'],
  ['120364', past, '1964-03-12'],
  ['12 mar 1964', any, '1964-03-12'],
  [' 12 de Março de 1964 ', any, '1964-03-12'],
  ['1 ene 2027', any, '2027-01-01'],
  // If the year is missing, the closest allowed day is used.
  ['5/1', any, '2027-01-05'],
  ['5/1', past, '2026-01-05'],
  ['28 dez', any, '2026-12-28'],
  ['28 dez', future, '2027-12-28'],
  ['29/2', future, '2028-02-29'],
  ['Dec 20, 1964', any, '1964-12-20'],
  ['1964-12-20', any, '1964-12-20'],
  ['12/20/1964', english, '1964-12-20'],
  ['12/3/1964', english, '1964-03-12'],
  ['28/12/2026', future, 'outOfRange'],
  ['30/12/2026', past, 'outOfRange'],
  ['12/3/2207', any, 'outOfRange'],
  ['31/2/2027', any, 'nonexistent'],
  ['2/30/2027', english, 'nonexistent'],
  ['12/13/2027', any, 'nonexistent'],
  ['12/3/196', any, 'unreadable'],
  ['12 amanhã', any, 'unreadable'],
  ['29 dez 202624/3', any, 'unreadable'],
  ['14:30', any, 'unreadable'],
  ['12', any, 'unreadable'],
])('a date field reads the typed day "%s"', (text, limits, expected) => {
  const { value, problem } = readTypedDay(text, limits, TODAY);
  expect(value ?? problem).toBe(expected);
});

it('a date field can read the dates that it displays in Portuguese, Spanish and English', () => {
  for (const locale of ['pt-br', 'es', 'en-gb'])
    for (let month = 0; month < 12; month++) {
      const date = dayjs(new Date(2027, month, 15, 20, 30));
      const [day, dayAndHour] = ['D MMM YYYY', 'D MMM YYYY HH:mm'].map((format) =>
        date.locale(locale).format(format),
      );
      expect(readTypedDay(day, any, TODAY)).toEqual({ value: date.format('YYYY-MM-DD') });
      expect(readTypedDayAndHour(dayAndHour, any, TODAY)).toEqual({ value: date.format() });
    }
});

it.each([
  ['14:30', '14:30'],
  ['14h30', '14:30'],
  ['1430', '14:30'],
  ['830', '08:30'],
  ['8', '08:00'],
  ['14:30h', '14:30'],
  ['às 14hs', '14:00'],
  ['0', '00:00'],
  ['24:00', undefined],
  ['13:60', undefined],
  ['12/3', undefined],
])('a date field reads the typed hour "%s"', (text, hour) => {
  expect(readTypedHour(text)).toBe(hour);
});

it.each([
  ['12/3/2027 14:30', '2027-03-12T14:30'],
  ['12 mar 8h', '2027-03-12T08:00'],
  ['12/3/2027 às 14h', '2027-03-12T14:00'],
  ['12/3 às 9', '2027-03-12T09:00'],
  ['12/3/2027 1430', '2027-03-12T14:30'],
  ['12 mar 2027', '2027-03-12T09:15'],
  ['15/1 2030', '2027-01-15T20:30'],
  ['15/1 20', '2027-01-15T20:00'],
  ['15/1 1999', '1999-01-15T09:15'],
  ['15 jan 2030', '2030-01-15T09:15'],
  ['15 jan 1430', '2027-01-15T14:30'],
  ['14:30', '2026-12-29T14:30'],
  ['14h', '2026-12-29T14:00'],
  ['Dec 20, 2030 8:00', '2030-12-20T08:00'],
  ['2030-12-20 1430', '2030-12-20T14:30'],
  ['31/2/2027 14:30', 'nonexistent'],
  ['12/3/2027 25:00', 'unreadable'],
])('a date field reads the typed day and hour "%s"', (text, expected) => {
  const { value, problem } = readTypedDayAndHour(text, any, TODAY);
  expect(value?.slice(0, 16) ?? problem).toBe(expected);
});
