import type { ErpConfigurationTO } from './records';

/** The values of the vacation form. Days have the format "YYYY-MM-DD" and are empty until the user chooses them. */
export interface VacationFormValue {
  /** True if the employee sells ten of the thirty vacation days to the company. */
  vender: boolean;
  dividir: boolean;
  dtInicio1: string;
  dtFim1: string;
  dtInicio2: string;
  dtFim2: string;
  dtInicio3: string;
  dtFim3: string;
  /**
   * True if the company pays the first half of the 13th salary with the first, second or third period. Only one of
   * these fields can be true.
   */
  anteciparParc1: boolean;
  anteciparParc2: boolean;
  anteciparParc3: boolean;
}

export const emptyFormValue: VacationFormValue = {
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

/** The days on which a vacation may be taken, and the company's rules for vacations. */
export interface VacationLimits {
  /** The first and the last day on which the vacation may be taken. */
  first: string;
  last: string;
  configuration: ErpConfigurationTO;
}

/**
 * An error in the vacation form. `fields` are the fields that display the error, and `placeholderValues` replace the
 * placeholders in the message.
 */
export interface BrokenRule {
  message: string;
  fields: (keyof VacationFormValue)[];
  placeholderValues?: Record<string, string | number>;
}

interface VacationPeriod {
  number: 1 | 2 | 3;
  start: string;
  end: string;
  isAdvanced: boolean;
  /** The length of the period in days, or 0 until the user has chosen the first and the last day. */
  days: number;
}

const DAY_MS = 86_400_000;
/**
 * A vacation begins at least 35 days after today's date in UTC. Today has already begun, so 34 whole days remain.
 */
const MIN_NOTICE_BEFORE_VACATION_MS = 34 * DAY_MS;

const toMidnightTimestamp = (day: string): number => Date.parse(`${day}T00:00:00Z`);
const countDaysOfPeriod = (firstDay: string, lastDay: string): number =>
  firstDay && lastDay
    ? Math.abs(toMidnightTimestamp(lastDay) - toMidnightTimestamp(firstDay)) / DAY_MS + 1
    : 0;
const sumDaysOfPeriods = (periods: readonly VacationPeriod[]): number =>
  periods.reduce((total, { days }) => total + days, 0);

export const listVacationPeriods = (formValue: VacationFormValue): VacationPeriod[] =>
  ([1, 2, 3] as const).map((number) => {
    const [start, end] = [formValue[`dtInicio${number}`], formValue[`dtFim${number}`]];
    return {
      number,
      start,
      end,
      isAdvanced: formValue[`anteciparParc${number}`],
      days: countDaysOfPeriod(start, end),
    };
  });

export const getRequiredVacationDayCount = ({ vender }: VacationFormValue): number => (vender ? 20 : 30);

/** Returns how many vacation days the user still has to plan. Negative if the user has chosen too many days. */
export const countVacationDaysLeftToPlan = (formValue: VacationFormValue): number =>
  getRequiredVacationDayCount(formValue) - sumDaysOfPeriods(listVacationPeriods(formValue));

/** The result is at most 3, because the form has fields for three periods. */
export const getMaxVacationPeriodCount = (
  { vender }: VacationFormValue,
  { maxPeriodos = 1, maxPeriodosAbono = 1 }: ErpConfigurationTO,
): number => Math.min(3, vender ? maxPeriodosAbono : maxPeriodos);

export const countDisplayedPeriods = (
  formValue: VacationFormValue,
  configuration: ErpConfigurationTO,
): number => (formValue.dividir ? Math.max(1, getMaxVacationPeriodCount(formValue, configuration)) : 1);

/**
 * After a change by the user, turns off options that the company doesn't allow together, and clears the fields of
 * hidden periods.
 */
export function adjustFormValueToCompanyRules(
  formValue: VacationFormValue,
  previousFormValue: VacationFormValue,
  configuration: ErpConfigurationTO,
): VacationFormValue {
  const adjusted = { ...formValue };
  if (adjusted.dividir && !configuration.habilitarAbonoDivisao) adjusted.vender = false;
  if (getMaxVacationPeriodCount(adjusted, configuration) <= 1) adjusted.dividir = false;
  const isNewlySold =
    adjusted.vender && adjusted.dividir && !(previousFormValue.vender && previousFormValue.dividir);
  if (isNewlySold) Object.assign(adjusted, { dtInicio3: '', dtFim3: '' });
  const displayedPeriods = countDisplayedPeriods(adjusted, configuration);
  for (const number of [2, 3] as const)
    if (number > displayedPeriods)
      Object.assign(adjusted, {
        [`dtInicio${number}`]: '',
        [`dtFim${number}`]: '',
        [`anteciparParc${number}`]: false,
      });
  // Only one period can include the advance payment of the 13th salary. The user's last choice applies.
  const advances = (['anteciparParc1', 'anteciparParc2', 'anteciparParc3'] as const).filter(
    (advance) => adjusted[advance],
  );
  const latest = advances.find((advance) => !previousFormValue[advance]);
  if (latest) for (const advance of advances) adjusted[advance] = advance === latest;
  return adjusted;
}

const ordinals = { 1: 'primeiro', 2: 'segundo', 3: 'terceiro' };

/**
 * Returns the errors in the vacation form, the most important error first. This function doesn't check whether a period
 * starts right before a weekend or holiday. Only the server knows the holidays, so `StartDayChecks` asks the server.
 */
export function listBrokenVacationRules(
  formValue: VacationFormValue,
  { first, last, configuration }: VacationLimits,
  now = Date.now(),
): BrokenRule[] {
  const breaches: BrokenRule[] = [];
  const periods = listVacationPeriods(formValue);
  const chosen = periods.filter(({ start, end }) => start || end);
  const complete = periods.filter(({ days }) => days);
  const start = ({ number }: VacationPeriod) => `dtInicio${number}` as const;
  const end = ({ number }: VacationPeriod) => `dtFim${number}` as const;

  const requiredPeriods =
    formValue.dividir && getMaxVacationPeriodCount(formValue, configuration) > 1 ? 2 : 1;
  const missing = periods.filter(
    (period) => !period.days && (period.number <= requiredPeriods || chosen.includes(period)),
  );
  for (const period of missing)
    breaches.push({
      message: formValue.dividir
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
      placeholderValues: { first, last },
    });

  if (formValue.dtInicio1 && toMidnightTimestamp(formValue.dtInicio1) < now + MIN_NOTICE_BEFORE_VACATION_MS)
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

  const isWithin = (day: string, period: VacationPeriod) =>
    !!day && !!period.days && period.start <= day && day <= period.end;
  const touches = (one: VacationPeriod, other: VacationPeriod) =>
    isWithin(one.start, other) || isWithin(one.end, other);
  const overlapping = periods.filter((one) =>
    periods.some((other) => other.number < one.number && (touches(one, other) || touches(other, one))),
  );
  if (overlapping.length)
    breaches.push({
      message: 'Um período não pode estar dentro de outro',
      fields: overlapping.map(start),
    });

  const remainingDays = countVacationDaysLeftToPlan(formValue);
  if (remainingDays && !missing.length)
    breaches.push({
      message: `A quantidade de dias selecionados é ${remainingDays < 0 ? 'maior' : 'menor'} que {{days}}`,
      fields: complete.slice(-1).map(end),
      placeholderValues: { days: getRequiredVacationDayCount(formValue) },
    });

  const { minDiasPrimeiroPeriodo = 0, minDiasSegundoPeriodo = 0, minDiasTerceiroPeriodo = 0 } = configuration;
  const minDays = [minDiasPrimeiroPeriodo, minDiasSegundoPeriodo, minDiasTerceiroPeriodo];
  for (const period of complete) {
    const days = minDays[period.number - 1];
    if (period.days < days)
      breaches.push({
        message: `O ${ordinals[period.number]} período deve conter no mínimo {{days}} dia(s).`,
        fields: [end(period)],
        placeholderValues: { days },
      });
  }

  const divisions = configuration.divisoesPossiveis ?? [];
  const isAllowed = divisions.some((division) => {
    const [one, other] = division.split('/').map(Number);
    return one === periods[0].days && other === periods[1].days;
  });
  if (formValue.dividir && divisions.length && !isAllowed && !missing.length)
    breaches.push({
      message: 'A divisão das férias deve ser {{divisions}}',
      fields: ['dtFim1', 'dtFim2'],
      placeholderValues: { divisions: divisions.join(' ou ') },
    });

  const advanced = periods.filter(({ isAdvanced }) => isAdvanced);
  if (advanced.length > 1)
    breaches.push({
      message: 'Somente um período pode ter selecionado a antecipação da 1ª parcelo do 13º salário',
      fields: advanced.map(({ number }) => `anteciparParc${number}` as const),
    });
  return breaches;
}
