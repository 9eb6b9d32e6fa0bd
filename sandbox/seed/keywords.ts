import type { KeywordTO } from '../../src/records/records.ts';

/** What people are interested in; groups bring more keywords along. */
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
