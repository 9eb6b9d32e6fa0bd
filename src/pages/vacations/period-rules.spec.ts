import { expect, it } from 'vitest';
import {
  adjustFormValueToCompanyRules,
  countVacationDaysLeftToPlan,
  emptyFormValue,
  listBrokenVacationRules,
  type VacationFormValue,
  type VacationLimits,
} from './period-rules';
import type { ErpConfigurationTO } from './records';

const companyRules: ErpConfigurationTO = {
  maxPeriodos: 3,
  maxPeriodosAbono: 2,
  minDiasPrimeiroPeriodo: 14,
  minDiasSegundoPeriodo: 5,
  minDiasTerceiroPeriodo: 5,
  habilitarAbonoDivisao: true,
};
/** The latest moment to request a vacation that begins on 1 December 2026. */
const latestRequestTime = Date.parse('2026-10-28T00:00:00Z');

/** Each period is a text with its first and last day, such as "12-01 12-30". Months before June are in 2027. */
const createChoice = (periods: string[], more: Partial<VacationFormValue> = {}): VacationFormValue => {
  const days = periods.flatMap((period, i) => {
    const [start = '', end = ''] = period
      .split(' ')
      .map((day) => day && `${day < '06' ? 2027 : 2026}-${day}`);
    return [
      [`dtInicio${i + 1}`, start],
      [`dtFim${i + 1}`, end],
    ];
  });
  return {
    ...emptyFormValue,
    dividir: periods.length > 1,
    ...(Object.fromEntries(days) as Partial<VacationFormValue>),
    ...more,
  };
};
const withSoldDays = { vender: true };
const outsideError =
  'O Período Concessivo inicia em {{first}} e termina em {{last}}. Suas férias devem estar dentro desse período.';
const tooShortError = 'A quantidade de dias selecionados é menor que {{days}}';
const tooLongError = 'A quantidade de dias selecionados é maior que {{days}}';

const cases: [
  title: string,
  VacationFormValue,
  expectedError?: string,
  configuration?: ErpConfigurationTO,
  requestedAt?: number,
][] = [
  ['accepts thirty days', createChoice(['12-01 12-30'])],
  ['accepts thirty days over New Year', createChoice(['12-15 01-13'])],
  [
    'accepts a request exactly 34 days before the start',
    createChoice(['12-01 12-30']),
    undefined,
    undefined,
    latestRequestTime,
  ],
  ['accepts twenty days if the user sells the other ten', createChoice(['12-01 12-20'], withSoldDays)],
  ['accepts thirty days in two periods', createChoice(['12-01 12-20', '01-10 01-19'])],
  ['accepts thirty days in three periods', createChoice(['12-01 12-14', '12-15 12-22', '01-10 01-17'])],
  [
    'rejects a request without a period',
    createChoice([' ']),
    'Selecione o período que deseja tirar as férias',
  ],
  [
    'rejects a period without an end',
    createChoice(['12-01 ']),
    'Selecione o período que deseja tirar as férias',
  ],
  [
    'rejects a divided vacation without a first period',
    createChoice([' ', '12-01 12-10']),
    'Selecione o primeiro período que deseja tirar as férias',
  ],
  [
    'rejects a divided vacation without a second period',
    createChoice(['12-01 12-20', ' ']),
    'Selecione o segundo período que deseja tirar as férias',
  ],
  [
    'rejects a third period without an end',
    createChoice(['12-01 12-14', '12-15 12-22', '01-10 ']),
    'Selecione o terceiro período que deseja tirar as férias',
  ],
  [
    'rejects a start one day before the first allowed day',
    createChoice(['11-30 12-29']),
    outsideError,
    undefined,
    latestRequestTime - 86_400_000,
  ],
  ['rejects an end one day after the last allowed day', createChoice(['03-03 04-01']), outsideError],
  [
    'rejects a request less than 34 days before the start',
    createChoice(['12-01 12-30']),
    'Período de inicio das férias deve ser 35 dias após o dia atual.',
    undefined,
    latestRequestTime + 1,
  ],
  [
    'rejects a period that ends before its start',
    createChoice(['12-30 12-01']),
    'A data de início não pode ser maior ou igual a final',
  ],
  [
    'rejects a period of a single day',
    createChoice(['12-01 12-20', '01-05 01-05']),
    'A data de início não pode ser maior ou igual a final',
  ],
  [
    'rejects two periods that share a day',
    createChoice(['12-01 12-20', '12-20 12-29']),
    'Um período não pode estar dentro de outro',
  ],
  [
    'rejects a period that contains another one',
    createChoice(['12-10 12-24', '12-01 12-30']),
    'Um período não pode estar dentro de outro',
  ],
  ['rejects a vacation that is one day too short', createChoice(['12-01 12-29']), tooShortError],
  ['rejects a vacation that is one day too long', createChoice(['12-01 12-31']), tooLongError],
  ['rejects nineteen days if the user sells ten', createChoice(['12-01 12-19'], withSoldDays), tooShortError],
  ['rejects thirty days if the user sells ten', createChoice(['12-01 12-30'], withSoldDays), tooLongError],
  [
    'rejects a first period that is shorter than the company allows',
    createChoice(['12-01 12-13', '01-05 01-21']),
    'O primeiro período deve conter no mínimo {{days}} dia(s).',
  ],
  [
    'rejects a second period that is shorter than the company allows',
    createChoice(['12-01 12-26', '01-05 01-08']),
    'O segundo período deve conter no mínimo {{days}} dia(s).',
  ],
  [
    'rejects a third period that is shorter than the company allows',
    createChoice(['12-01 12-18', '01-05 01-12', '02-01 02-04']),
    'O terceiro período deve conter no mínimo {{days}} dia(s).',
  ],
  [
    'accepts a division that the company allows',
    createChoice(['12-01 12-20', '01-10 01-19']),
    undefined,
    { ...companyRules, divisoesPossiveis: ['15/15', '20/10'] },
  ],
  [
    'accepts three periods if the company allows the lengths of the first two periods',
    createChoice(['12-01 12-14', '12-15 12-22', '01-10 01-17']),
    undefined,
    { ...companyRules, divisoesPossiveis: ['14/8'] },
  ],
  [
    'accepts an undivided vacation whatever divisions the company allows',
    createChoice(['12-01 12-30']),
    undefined,
    { ...companyRules, divisoesPossiveis: ['15/15'] },
  ],
  [
    'rejects a division that the company forbids',
    createChoice(['12-01 12-16', '01-10 01-23']),
    'A divisão das férias deve ser {{divisions}}',
    { ...companyRules, divisoesPossiveis: ['20/10', 'livre'] },
  ],
  [
    'rejects advance payments of the 13th salary with two periods',
    createChoice(['12-01 12-20', '01-10 01-19'], { anteciparParc1: true, anteciparParc2: true }),
    'Somente um período pode ter selecionado a antecipação da 1ª parcelo do 13º salário',
  ],
];

it.each(cases)(
  'the vacation form %s',
  (_title, choice, expectedError, configuration = companyRules, requestedAt = latestRequestTime) => {
    const frame: VacationLimits = { first: '2026-12-01', last: '2027-03-31', configuration };
    expect(listBrokenVacationRules(choice, frame, requestedAt)[0]?.message).toBe(expectedError);
  },
);

it('the vacation form rejects every period if the server has not sent the first allowed day', () => {
  const frame: VacationLimits = { first: '', last: '2027-03-31', configuration: companyRules };
  expect(listBrokenVacationRules(createChoice(['12-01 12-30']), frame, latestRequestTime)).toMatchObject([
    { message: outsideError, fields: ['dtInicio1', 'dtFim1'] },
  ]);
});

it('the number of remaining vacation days is negative if the user has chosen too many days', () => {
  expect(countVacationDaysLeftToPlan(createChoice(['12-01 12-20', '01-10 ']))).toBe(10);
  expect(countVacationDaysLeftToPlan(createChoice(['12-01 12-30'], withSoldDays))).toBe(-10);
});

const threePeriods = createChoice(['12-01 12-14', '12-15 12-22', '01-10 01-17'], { anteciparParc3: true });

it.each<
  [
    title: string,
    before: VacationFormValue,
    change: Partial<VacationFormValue>,
    ErpConfigurationTO,
    expected: object,
  ]
>([
  [
    'choosing an undivided vacation clears the second and third period',
    threePeriods,
    { dividir: false },
    companyRules,
    { dtInicio1: '2026-12-01', dtInicio2: '', dtFim3: '', anteciparParc3: false },
  ],
  [
    'selling days clears the third period if only two periods are allowed',
    threePeriods,
    withSoldDays,
    companyRules,
    { dtFim2: '2026-12-22', dtInicio3: '', anteciparParc3: false },
  ],
  [
    'selling days makes the vacation undivided if only one period is allowed',
    threePeriods,
    withSoldDays,
    { ...companyRules, maxPeriodosAbono: 1 },
    { vender: true, dividir: false, dtInicio2: '' },
  ],
  [
    'dividing the vacation turns off the sale of days if the company forbids the combination',
    createChoice(['12-01 12-20'], withSoldDays),
    { dividir: true },
    { ...companyRules, habilitarAbonoDivisao: false },
    { vender: false, dividir: true },
  ],
  [
    'the user can choose a third period after selling days if three periods are allowed',
    { ...threePeriods, ...withSoldDays, dtFim3: '' },
    { dtFim3: '2027-01-17' },
    { ...companyRules, maxPeriodosAbono: 3 },
    { dtFim3: '2027-01-17' },
  ],
  [
    'choosing the advance of the 13th salary in one period removes it from the other periods',
    threePeriods,
    { anteciparParc1: true },
    companyRules,
    { anteciparParc1: true, anteciparParc3: false },
  ],
])('%s', (_title, before, change, configuration, expected) => {
  const adjusted = adjustFormValueToCompanyRules({ ...before, ...change }, before, configuration);
  expect(adjusted).toMatchObject(expected);
  expect(adjustFormValueToCompanyRules(adjusted, adjusted, configuration)).toEqual(adjusted);
});
