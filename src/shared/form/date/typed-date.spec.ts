import 'dayjs/locale/es';
import 'dayjs/locale/pt-br';
import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import { readTypedDay, readTypedDayAndHour, readTypedHour } from './typed-date';

const any = { first: '1900-01-01', last: '2099-12-31' };
const past = { first: '1900-01-01', last: '2026-12-29' };
const future = { first: '2026-12-29', last: '2099-12-31' };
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
  // Days outside the allowed range, and texts that are not dates.
  ['28/12/2026', future, undefined],
  ['30/12/2026', past, undefined],
  ['31/2/2027', any, undefined],
  ['12/13/2027', any, undefined],
  ['12/3/196', any, undefined],
  ['29 dez 202624/3', any, undefined],
  ['14:30', any, undefined],
  ['12', any, undefined],
])('a date field reads the typed day "%s"', (text, range, day) => {
  expect(readTypedDay(text, range, TODAY)).toBe(day);
});

it('a date field can read the dates that it displays in Portuguese, Spanish and English', () => {
  for (const locale of ['pt-br', 'es', 'en'])
    for (let month = 0; month < 12; month++) {
      const day = dayjs(new Date(2027, month, 15));
      expect(readTypedDay(day.locale(locale).format('D MMM YYYY'), any, TODAY)).toBe(
        day.format('YYYY-MM-DD'),
      );
    }
});

it.each([
  ['14:30', '14:30'],
  ['14h30', '14:30'],
  ['1430', '14:30'],
  ['830', '08:30'],
  ['8', '08:00'],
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
  ['12/3/2027 1430', '2027-03-12T14:30'],
  ['12 mar 2027', '2027-03-12T09:15'],
  ['12/3/2027 25:00', undefined],
])('a date field reads the typed day and hour "%s"', (text, moment) => {
  expect(readTypedDayAndHour(text, any, TODAY)?.format('YYYY-MM-DDTHH:mm')).toBe(moment);
});
