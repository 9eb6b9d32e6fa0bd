import Type from 'typebox';
import type {
  DashDimensionTO,
  DashIndicatorTO,
  DatamartTO,
  IndicatorAnalyticTO,
} from '../../src/pages/indicators/records.ts';
import { getMonthIndexInCompanyTime, getYearInCompanyTime } from '../clock.ts';
import { type Feature, HttpError } from '../feature.ts';
import { IdParams } from '../schemas.ts';
import { createRandomGenerator } from '../seed/random.ts';
import { parseTable } from '../seed/table.ts';

/** The indicators have values for this number of years, including the current year. */
const INDICATOR_YEAR_COUNT = 3;
const MONTH_NAMES = 'Jan Fev Mar Abr Mai Jun Jul Ago Set Out Nov Dez'.split(' ');

/** The columns: title, description. */
const datamarts = parseTable(`
  Vendas | Faturamento, pedidos e clientes de todas as lojas e regiões.
  Produção | O que as três fábricas fazem, e o que se perde no caminho.
  Pessoas | Quadro, horas de treinamento e segurança.
  Frota | Em preparação.
`);

/** The columns: number of the data mart, title, typical monthly value (0 for an indicator without data), series. */
const indicators = parseTable(`
  1 | Faturamento (R$ mil) | 4200 | Sul, Sudeste, Online
  1 | Pedidos entregues | 1800 | Sul, Sudeste, Online
  1 | Satisfação dos clientes | 0 | Lojas
  2 | Toneladas produzidas | 950 | Massas, Molhos, Conservas
  2 | Perdas (t) | 40 | Massas, Molhos
  3 | Colaboradores | 310 | Fábricas, Lojas, Escritórios
  3 | Horas de treinamento | 640 | Fábricas, Lojas, Escritórios
  3 | Dias sem acidentes | 28 | Fábricas
`).map(([datamart, title, usual, series], i) => ({
  id: i + 1,
  datamartId: Number(datamart),
  title,
  usual: Number(usual),
  series: series.split(', '),
}));
type Indicator = (typeof indicators)[number];

/** `year` is a timestamp within the requested year. */
const YearQuery = Type.Object({ year: Type.Integer() });

/** Returns made-up values for the months that have passed. Each start of the sandbox returns the same values. */
function getIndicatorValuesOfYear(
  { id, usual, series }: Indicator,
  timestamp: number,
): Required<DashDimensionTO>[] {
  const year = getYearInCompanyTime(timestamp);
  const age = getYearInCompanyTime() - year;
  if (!usual || age < 0 || age >= INDICATOR_YEAR_COUNT) return [];
  const labels = age ? MONTH_NAMES : MONTH_NAMES.slice(0, getMonthIndexInCompanyTime() + 1);
  return series.map((dimension, place) => {
    const { number } = createRandomGenerator(year * 1000 + id * 10 + place);
    const share = usual / (place + 1) / (1 + age / 10);
    return { dimension, labels, values: labels.map(() => Math.round(share * (80 + number(40))) / 100) };
  });
}

const sumAndRoundToCents = (values: readonly number[]) =>
  Math.round(100 * values.reduce((a, b) => a + b, 0)) / 100;

function getIndicator(id: number): Indicator {
  const indicator = indicators.find((indicator) => indicator.id === id);
  if (!indicator) throw new HttpError(404, 'Este indicador não existe mais');
  return indicator;
}

export const feature: Feature = {
  calls: (api) => {
    api.get('/warehouse/0/datamart/list', (): DatamartTO[] =>
      datamarts.map(([title, description], i) => ({
        id: i + 1,
        title,
        description,
        countDashIndicator: indicators.filter(({ datamartId }) => datamartId === i + 1).length,
      })),
    );

    api.get(
      '/warehouse/datamart/:id/indicator/chart',
      { schema: { params: IdParams, querystring: YearQuery } },
      ({ params, query }): DashIndicatorTO[] =>
        indicators
          .filter(({ datamartId }) => datamartId === params.id)
          .map((indicator) => {
            const series = getIndicatorValuesOfYear(indicator, query.year);
            const [{ labels } = { labels: [] }] = series;
            const values = labels.map((_, month) =>
              sumAndRoundToCents(series.map(({ values }) => values[month])),
            );
            const { id, title } = indicator;
            return { id, title, dimension: series.length ? { labels, values } : null };
          }),
    );

    api.get(
      '/warehouse/datamart/indicator/:id/dimension/list',
      { schema: { params: IdParams, querystring: YearQuery } },
      ({ params, query }) => ({
        listDashDimensionTO: getIndicatorValuesOfYear(getIndicator(params.id), query.year),
      }),
    );

    api.get(
      '/warehouse/datamart/indicator/:id/analytic',
      { schema: { params: IdParams, querystring: YearQuery } },
      ({ params, query }): IndicatorAnalyticTO => {
        const series = getIndicatorValuesOfYear(getIndicator(params.id), query.year);
        const rows: [string, (values: number[]) => number][] = [
          ['Maior', (values) => Math.max(...values)],
          ['Menor', (values) => Math.min(...values)],
          ['Média', (values) => Math.round((100 * sumAndRoundToCents(values)) / values.length) / 100],
        ];
        return {
          listDashDimensionTO: series,
          analyticInformations: series.length
            ? rows.map(([name, of]) => ({ informations: [name, ...series.map(({ values }) => of(values))] }))
            : [],
        };
      },
    );
  },

  pods: [
    {
      group: 'Empresa',
      podType: 'warehouse',
      podTypeForMobile: 'Warehouse',
      title: 'Indicadores',
      icon: 'fa-chart-bar',
    },
  ],
};
