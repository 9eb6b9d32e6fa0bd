import { expect, it } from 'vitest';
import { breachesOf, daysLeft, nothingChosen, type PeriodChoice, settle } from './period-rules';
import type { ErpConfigurationTO } from './records';

const company: ErpConfigurationTO = {
  maxPeriodos: 3,
  maxPeriodosAbono: 2,
  minDiasPrimeiroPeriodo: 14,
  minDiasSegundoPeriodo: 5,
  minDiasTerceiroPeriodo: 5,
  habilitarAbonoDivisao: true,
};
/** The latest moment at which a vacation may still begin on 1 December 2026. */
const now = Date.parse('2026-10-28T00:00:00Z');

/** Periods are written "12-01 12-30". */
const choice = (periods: string[], more: Partial<PeriodChoice> = {}): PeriodChoice => {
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
    ...nothingChosen,
    dividir: periods.length > 1,
    ...(Object.fromEntries(days) as Partial<PeriodChoice>),
    ...more,
  };
};
const sold = { vender: true };
const outside =
  'O Período Concessivo inicia em {{first}} e termina em {{last}}. Suas férias devem estar dentro desse período.';
const tooShort = 'A quantidade de dias selecionados é menor que {{days}}';
const tooLong = 'A quantidade de dias selecionados é maior que {{days}}';

const cases: [
  what: string,
  PeriodChoice,
  broken?: string,
  configuration?: ErpConfigurationTO,
  now?: number,
][] = [
  ['thirty days', choice(['12-01 12-30'])],
  ['thirty days over New Year', choice(['12-15 01-13'])],
  ['the whole time in which it has to be taken', choice(['12-01 12-30']), undefined, undefined, now],
  ['twenty days beside ten sold ones', choice(['12-01 12-20'], sold)],
  ['two periods where three are possible', choice(['12-01 12-20', '01-10 01-19'])],
  ['three periods', choice(['12-01 12-14', '12-15 12-22', '01-10 01-17'])],
  ['nothing', choice([' ']), 'Selecione o período que deseja tirar as férias'],
  ['no end', choice(['12-01 ']), 'Selecione o período que deseja tirar as férias'],
  [
    'a division without a first period',
    choice([' ', '12-01 12-10']),
    'Selecione o primeiro período que deseja tirar as férias',
  ],
  [
    'a division without a second period',
    choice(['12-01 12-20', ' ']),
    'Selecione o segundo período que deseja tirar as férias',
  ],
  [
    'a third period without an end',
    choice(['12-01 12-14', '12-15 12-22', '01-10 ']),
    'Selecione o terceiro período que deseja tirar as férias',
  ],
  ['a day too early', choice(['11-30 12-29']), outside, undefined, now - 86_400_000],
  ['a day too late', choice(['03-03 04-01']), outside],
  [
    '34 days before',
    choice(['12-01 12-30']),
    'Período de inicio das férias deve ser 35 dias após o dia atual.',
    undefined,
    now + 1,
  ],
  [
    'an end before the start',
    choice(['12-30 12-01']),
    'A data de início não pode ser maior ou igual a final',
  ],
  [
    'a single day',
    choice(['12-01 12-20', '01-05 01-05']),
    'A data de início não pode ser maior ou igual a final',
  ],
  [
    'periods that share a day',
    choice(['12-01 12-20', '12-20 12-29']),
    'Um período não pode estar dentro de outro',
  ],
  [
    'a period around another',
    choice(['12-10 12-24', '12-01 12-30']),
    'Um período não pode estar dentro de outro',
  ],
  ['a day too few', choice(['12-01 12-29']), tooShort],
  ['a day too many', choice(['12-01 12-31']), tooLong],
  ['a day too few beside sold ones', choice(['12-01 12-19'], sold), tooShort],
  ['thirty days beside sold ones', choice(['12-01 12-30'], sold), tooLong],
  [
    'a short first period',
    choice(['12-01 12-13', '01-05 01-21']),
    'O primeiro período deve conter no mínimo {{days}} dia(s).',
  ],
  [
    'a short second period',
    choice(['12-01 12-26', '01-05 01-08']),
    'O segundo período deve conter no mínimo {{days}} dia(s).',
  ],
  [
    'a short third period',
    choice(['12-01 12-18', '01-05 01-12', '02-01 02-04']),
    'O terceiro período deve conter no mínimo {{days}} dia(s).',
  ],
  [
    'a division that the company knows',
    choice(['12-01 12-20', '01-10 01-19']),
    undefined,
    { ...company, divisoesPossiveis: ['15/15', '20/10'] },
  ],
  [
    'the first two of three periods',
    choice(['12-01 12-14', '12-15 12-22', '01-10 01-17']),
    undefined,
    { ...company, divisoesPossiveis: ['14/8'] },
  ],
  [
    'no division, whatever ones the company knows',
    choice(['12-01 12-30']),
    undefined,
    { ...company, divisoesPossiveis: ['15/15'] },
  ],
  [
    'a division that it does not know',
    choice(['12-01 12-16', '01-10 01-23']),
    'A divisão das férias deve ser {{divisions}}',
    { ...company, divisoesPossiveis: ['20/10', 'livre'] },
  ],
  [
    'two advances',
    choice(['12-01 12-20', '01-10 01-19'], { anteciparParc1: true, anteciparParc2: true }),
    'Somente um período pode ter selecionado a antecipação da 1ª parcelo do 13º salário',
  ],
];

it.each(cases)('%s', (_what, choice, broken, configuration = company, at = now) => {
  const frame = { first: '2026-12-01', last: '2027-03-31', configuration };
  expect(breachesOf(choice, frame, at)[0]?.message).toBe(broken);
});

it('finds no day within a time that the record does not name', () => {
  const frame = { first: '', last: '2027-03-31', configuration: company };
  expect(breachesOf(choice(['12-01 12-30']), frame, now)).toMatchObject([
    { message: outside, fields: ['dtInicio1', 'dtFim1'] },
  ]);
});

it('counts the days that are left, also too many chosen ones', () => {
  expect(daysLeft(choice(['12-01 12-20', '01-10 ']))).toBe(10);
  expect(daysLeft(choice(['12-01 12-30'], sold))).toBe(-10);
});

const three = choice(['12-01 12-14', '12-15 12-22', '01-10 01-17'], { anteciparParc3: true });

it.each<
  [what: string, before: PeriodChoice, change: Partial<PeriodChoice>, ErpConfigurationTO, expected: object]
>([
  [
    'without a division there is one period',
    three,
    { dividir: false },
    company,
    { dtInicio1: '2026-12-01', dtInicio2: '', dtFim3: '', anteciparParc3: false },
  ],
  [
    'a sale hides the third period, which is emptied',
    three,
    sold,
    company,
    { dtFim2: '2026-12-22', dtInicio3: '', anteciparParc3: false },
  ],
  [
    'a sale that allows one period ends the division',
    three,
    sold,
    { ...company, maxPeriodosAbono: 1 },
    { vender: true, dividir: false, dtInicio2: '' },
  ],
  [
    'a division ends a sale that does not go with it',
    choice(['12-01 12-20'], sold),
    { dividir: true },
    { ...company, habilitarAbonoDivisao: false },
    { vender: false, dividir: true },
  ],
  [
    'a third period may follow the sale',
    { ...three, ...sold, dtFim3: '' },
    { dtFim3: '2027-01-17' },
    { ...company, maxPeriodosAbono: 3 },
    { dtFim3: '2027-01-17' },
  ],
  [
    'the latest advance counts',
    three,
    { anteciparParc1: true },
    company,
    { anteciparParc1: true, anteciparParc3: false },
  ],
])('%s', (_what, before, change, configuration, expected) => {
  const settled = settle({ ...before, ...change }, before, configuration);
  expect(settled).toMatchObject(expected);
  expect(settle(settled, settled, configuration)).toEqual(settled);
});
