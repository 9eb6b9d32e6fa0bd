import type { TimeCardDayTO, TimeCardMonthTO } from '../../../src/pages/time-card/records.ts';
import {
  DAY_MS,
  getMonthIndexInCompanyTime,
  getYearInCompanyTime,
  toIsoDateInCompanyTime,
} from '../../clock.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';

const TIME_CARD_MONTH_COUNT = 6;
const monthNames = [
  ...['Janeiro', 'Fevereiro', 'Março', 'Abril', 'Maio', 'Junho'],
  ...['Julho', 'Agosto', 'Setembro', 'Outubro', 'Novembro', 'Dezembro'],
];
/** For example "Maio/2026". */
export const formatMonth = (month: Date): string =>
  `${monthNames[month.getUTCMonth()]}/${month.getUTCFullYear()}`;
const weekdayNames = ['Dom', 'Seg', 'Ter', 'Qua', 'Qui', 'Sex', 'Sáb'];
/** The usual punches of a day, in minutes since midnight. */
const [ARRIVAL, LUNCH_START, LUNCH_END, DEPARTURE] = [8 * 60, 12 * 60, 13 * 60, 17 * 60 + 48];
const WORKING_MINUTES_PER_DAY = LUNCH_START - ARRIVAL + (DEPARTURE - LUNCH_END);

const padToTwoDigits = (number: number) => String(number).padStart(2, '0');

/** Formats minutes as "08:30". Negative times begin with "-". */
export const formatMinutes = (minutes: number): string => {
  const [hours, rest] = [Math.floor(Math.abs(minutes) / 60), Math.abs(minutes) % 60];
  return `${minutes < 0 ? '-' : ''}${padToTwoDigits(hours)}:${padToTwoDigits(rest)}`;
};

const getWeekday = (day: string) => new Date(`${day}T00:00:00Z`).getUTCDay();
const isWorkday = (day: string) => getWeekday(day) % 6 !== 0;
const getPreviousDay = (day: string) =>
  new Date(Date.parse(`${day}T00:00:00Z`) - DAY_MS).toISOString().slice(0, 10);

/** The changes that an approved request has made to a day. */
interface Amendment {
  clockIn1?: string;
  clockOut1?: string;
  abono?: string;
  falta?: string;
  atraso?: string;
}

/** Everybody's punches of the last months, including the changes of approved requests. */
export class TimeCardStore {
  private readonly amendments = new Map<string, Amendment>();

  listMonths(): TimeCardMonthTO[] {
    return Array.from({ length: TIME_CARD_MONTH_COUNT }, (_, age) => {
      const first = new Date(Date.UTC(getYearInCompanyTime(), getMonthIndexInCompanyTime() - age, 1));
      return { date: first.toISOString().slice(0, 10), monthYearString: formatMonth(first) };
    });
  }

  /** Requests are only accepted for the current month and the one before. */
  isMonthOpenForRequests(dayOrMonth: string): boolean {
    return this.listMonths()
      .slice(0, 2)
      .some(({ date }) => date.slice(0, 7) === dayOrMonth.slice(0, 7));
  }

  /** Returns the days of a month up to today. */
  listDays(person: Person, month: string): TimeCardDayTO[] {
    const today = toIsoDateInCompanyTime();
    const [year, number] = month.split('-').map(Number);
    const length = new Date(Date.UTC(year, number, 0)).getUTCDate();
    return Array.from({ length }, (_, i) => `${month.slice(0, 8)}${padToTwoDigits(i + 1)}`)
      .filter((day) => day <= today)
      .map((day) => this.getTimeCardDay(person, day));
  }

  getTimeCardDay(person: Person, day: string): TimeCardDayTO {
    const [, month, date] = day.split('-');
    const oficialDateStringMobile = `${date}/${month} ${weekdayNames[getWeekday(day)]}`;
    const changes = this.amendments.get(`${person.id} ${day}`) ?? {};
    const none = { extra: '00:00', falta: '00:00', atraso: '00:00', abono: '00:00' };
    const today = toIsoDateInCompanyTime();
    if (!isWorkday(day)) return { oficialDateStringMobile, ...none, ...changes };
    const chance = createRandomGenerator(person.id * 40_000 + Date.parse(day) / DAY_MS);
    const fate = chance.number(40);
    // Everybody lacks a punch on the last working day, so that developers can try requests. Other days lack one at
    // random.
    const isLast = day === this.getLastWorkdayBefore();
    if (fate === 0 && day !== today && !isLast)
      return { oficialDateStringMobile, ...none, falta: formatMinutes(WORKING_MINUTES_PER_DAY), ...changes };
    const late = fate < 3 ? 15 + chance.number(60) : 0;
    const extra = fate > 34 ? 10 + chance.number(80) : 0;
    const punches = {
      clockIn1: formatMinutes(ARRIVAL + (late || -chance.number(6))),
      clockOut1: formatMinutes(LUNCH_START + chance.number(4)),
      clockIn2: formatMinutes(LUNCH_END + chance.number(3)),
      clockOut2: formatMinutes(DEPARTURE + extra + chance.number(4)),
    };
    if (isLast || fate === 5) punches.clockOut1 = '';
    else if (fate === 6) punches.clockIn1 = '';
    if (day === today) Object.assign(punches, { clockOut1: '', clockIn2: '', clockOut2: '', clockIn1: '' });
    return {
      oficialDateStringMobile,
      ...punches,
      ...none,
      atraso: day === today ? '00:00' : formatMinutes(late),
      extra: day === today ? '00:00' : formatMinutes(extra),
      ...changes,
    };
  }

  changeTimeCardDay(userId: number, day: string, changes: Amendment): void {
    const key = `${userId} ${day}`;
    this.amendments.set(key, { ...this.amendments.get(key), ...changes });
  }

  getLastWorkdayBefore(day = toIsoDateInCompanyTime()): string {
    day = getPreviousDay(day);
    while (!isWorkday(day)) day = getPreviousDay(day);
    return day;
  }
}
