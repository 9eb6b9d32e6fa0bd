import type { ErpConfigurationTO } from './records';

/** The values of the vacation form. Days have the format "YYYY-MM-DD" and are empty until the user chooses them. */
export interface PeriodChoice {
  /** True if the employee sells ten of the thirty days. */
  vender: boolean;
  dividir: boolean;
  dtInicio1: string;
  dtFim1: string;
  dtInicio2: string;
  dtFim2: string;
  dtInicio3: string;
  dtFim3: string;
  /**
   * Whether the first half of the 13th salary is paid in advance with the first, second or third period. Only one can
   * be true.
   */
  anteciparParc1: boolean;
  anteciparParc2: boolean;
  anteciparParc3: boolean;
}

export const nothingChosen: PeriodChoice = {
  vender: false,
  dividir: false,
  dtInicio1: '',
  dtFim1: '',
  dtInicio2: '',
  dtFim2: '',
  dtInicio3: '',
  dtFim3: '',
  anteciparParc1: false,
  anteciparParc2: false,
  anteciparParc3: false,
};

/** The time in which one vacation may be taken, and the company's rules for it. */
export interface PeriodFrame {
  /** The first and the last day on which the vacation may be taken. */
  first: string;
  last: string;
  configuration: ErpConfigurationTO;
}

/**
 * A rule that the form's values break. `fields` display the error, and `values` replace the placeholders in the
 * message.
 */
export interface Breach {
  message: string;
  fields: (keyof PeriodChoice)[];
  values?: Record<string, string | number>;
}

interface Period {
  number: 1 | 2 | 3;
  start: string;
  end: string;
  isAdvanced: boolean;
  /** The number of days, with the first and the last one. 0 while one of the two is missing. */
  days: number;
}

const DAY = 86_400_000;
/** A vacation must be requested at least this long before its first day. */
const NOTICE = 34 * DAY;

const instant = (day: string): number => Date.parse(`${day}T00:00:00Z`);
const daysOf = (start: string, end: string): number =>
  start && end ? Math.abs(instant(end) - instant(start)) / DAY + 1 : 0;
const sum = (periods: readonly Period[]): number => periods.reduce((total, { days }) => total + days, 0);

export const periodsOf = (choice: PeriodChoice): Period[] =>
  ([1, 2, 3] as const).map((number) => {
    const [start, end] = [choice[`dtInicio${number}`], choice[`dtFim${number}`]];
    return { number, start, end, isAdvanced: choice[`anteciparParc${number}`], days: daysOf(start, end) };
  });

export const daysToTake = ({ vender }: PeriodChoice): number => (vender ? 20 : 30);

/** Negative if the user has chosen too many days. */
export const daysLeft = (choice: PeriodChoice): number => daysToTake(choice) - sum(periodsOf(choice));

/** The highest number of periods into which the vacation may be divided. */
export const mostPeriods = (
  { vender }: PeriodChoice,
  { maxPeriodos = 1, maxPeriodosAbono = 1 }: ErpConfigurationTO,
): number => Math.min(3, vender ? maxPeriodosAbono : maxPeriodos);

/** The number of periods for which the form has fields. */
export const periodsOnShow = (choice: PeriodChoice, configuration: ErpConfigurationTO): number =>
  choice.dividir ? Math.max(1, mostPeriods(choice, configuration)) : 1;

/**
 * Adjusts the form's values after a change. Options that the company doesn't allow together are turned off, and the
 * fields of hidden periods are cleared.
 */
export function settle(
  choice: PeriodChoice,
  previous: PeriodChoice,
  configuration: ErpConfigurationTO,
): PeriodChoice {
  const adjusted = { ...choice };
  if (adjusted.dividir && !configuration.habilitarAbonoDivisao) adjusted.vender = false;
  if (mostPeriods(adjusted, configuration) <= 1) adjusted.dividir = false;
  const isNewlySold = adjusted.vender && adjusted.dividir && !(previous.vender && previous.dividir);
  if (isNewlySold) Object.assign(adjusted, { dtInicio3: '', dtFim3: '' });
  const displayedPeriods = periodsOnShow(adjusted, configuration);
  for (const number of [2, 3] as const)
    if (number > displayedPeriods)
      Object.assign(adjusted, {
        [`dtInicio${number}`]: '',
        [`dtFim${number}`]: '',
        [`anteciparParc${number}`]: false,
      });
  // Only one period can have the advance of the 13th salary. The user's last choice counts.
  const advances = (['anteciparParc1', 'anteciparParc2', 'anteciparParc3'] as const).filter(
    (advance) => adjusted[advance],
  );
  const latest = advances.find((advance) => !previous[advance]);
  if (latest) for (const advance of advances) adjusted[advance] = advance === latest;
  return adjusted;
}

const ordinals = { 1: 'primeiro', 2: 'segundo', 3: 'terceiro' };

/**
 * Returns the rules that the form's values break, the most important first. `StartDays` checks whether a vacation may
 * begin on a certain day.
 */
export function breachesOf(
  choice: PeriodChoice,
  { first, last, configuration }: PeriodFrame,
  now = Date.now(),
): Breach[] {
  const breaches: Breach[] = [];
  const periods = periodsOf(choice);
  const chosen = periods.filter(({ start, end }) => start || end);
  const complete = periods.filter(({ days }) => days);
  const start = ({ number }: Period) => `dtInicio${number}` as const;
  const end = ({ number }: Period) => `dtFim${number}` as const;

  const requiredPeriods = choice.dividir && mostPeriods(choice, configuration) > 1 ? 2 : 1;
  const missing = periods.filter(
    (period) => !period.days && (period.number <= requiredPeriods || chosen.includes(period)),
  );
  for (const period of missing)
    breaches.push({
      message: choice.dividir
        ? `Selecione o ${ordinals[period.number]} período que deseja tirar as férias`
        : 'Selecione o período que deseja tirar as férias',
      fields: [period.start ? end(period) : start(period)],
    });

  const isOutside = (day: string) => !!day && !(first && last && first <= day && day <= last);
  const outside = periods.flatMap((period) => [
    ...(isOutside(period.start) ? [start(period)] : []),
    ...(isOutside(period.end) ? [end(period)] : []),
  ]);
  if (outside.length)
    breaches.push({
      message:
        'O Período Concessivo inicia em {{first}} e termina em {{last}}. Suas férias devem estar dentro desse período.',
      fields: outside,
      values: { first, last },
    });

  if (choice.dtInicio1 && instant(choice.dtInicio1) < now + NOTICE)
    breaches.push({
      message: 'Período de inicio das férias deve ser 35 dias após o dia atual.',
      fields: ['dtInicio1'],
    });

  const reversed = complete.filter((period) => period.start >= period.end);
  if (reversed.length)
    breaches.push({
      message: 'A data de início não pode ser maior ou igual a final',
      fields: reversed.map(end),
    });

  const isWithin = (day: string, period: Period) =>
    !!day && !!period.days && period.start <= day && day <= period.end;
  const touches = (one: Period, other: Period) => isWithin(one.start, other) || isWithin(one.end, other);
  const overlapping = periods.filter((one) =>
    periods.some((other) => other.number < one.number && (touches(one, other) || touches(other, one))),
  );
  if (overlapping.length)
    breaches.push({
      message: 'Um período não pode estar dentro de outro',
      fields: overlapping.map(start),
    });

  const remainingDays = daysLeft(choice);
  if (remainingDays && !missing.length)
    breaches.push({
      message: `A quantidade de dias selecionados é ${remainingDays < 0 ? 'maior' : 'menor'} que {{days}}`,
      fields: complete.slice(-1).map(end),
      values: { days: daysToTake(choice) },
    });

  const { minDiasPrimeiroPeriodo = 0, minDiasSegundoPeriodo = 0, minDiasTerceiroPeriodo = 0 } = configuration;
  const minDays = [minDiasPrimeiroPeriodo, minDiasSegundoPeriodo, minDiasTerceiroPeriodo];
  for (const period of complete) {
    const days = minDays[period.number - 1];
    if (period.days < days)
      breaches.push({
        message: `O ${ordinals[period.number]} período deve conter no mínimo {{days}} dia(s).`,
        fields: [end(period)],
        values: { days },
      });
  }

  const divisions = configuration.divisoesPossiveis ?? [];
  const isAllowed = divisions.some((division) => {
    const [one, other] = division.split('/').map(Number);
    return one === periods[0].days && other === periods[1].days;
  });
  if (choice.dividir && divisions.length && !isAllowed && !missing.length)
    breaches.push({
      message: 'A divisão das férias deve ser {{divisions}}',
      fields: ['dtFim1', 'dtFim2'],
      values: { divisions: divisions.join(' ou ') },
    });

  const advanced = periods.filter(({ isAdvanced }) => isAdvanced);
  if (advanced.length > 1)
    breaches.push({
      message: 'Somente um período pode ter selecionado a antecipação da 1ª parcelo do 13º salário',
      fields: advanced.map(({ number }) => `anteciparParc${number}` as const),
    });
  return breaches;
}
