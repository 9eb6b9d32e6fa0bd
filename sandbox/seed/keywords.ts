import type { KeywordTO } from '../../src/records/records.ts';

/** The interests that people can have. Groups add more keywords. */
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
