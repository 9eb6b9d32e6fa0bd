import type { KeywordTO } from '../../src/records/records.ts';

/** The keywords in the example profiles. The company's other keywords come from its work groups, see `groups.ts`. */
export const interests: KeywordTO[] = [
  'planilhas',
  'inglês',
  'segurança do trabalho',
  'fotografia',
  'corrida',
  'liderança',
  'atendimento',
  'culinária',
  'dados',
  'qualidade',
  'negociação',
  'primeiros socorros',
].map((name, i) => ({ id: i + 1, name }));
