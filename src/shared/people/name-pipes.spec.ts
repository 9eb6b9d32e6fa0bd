import { expect, it } from 'vitest';
import { JobTitlePipe, PersonNamePipe } from './name-pipes';

it.each([
  ['MARIA DA SILVA', 'Maria da Silva', 'Maria da Silva'],
  ['ANA-MARIA DE SOUZA', 'Ana-Maria de Souza', 'ANA-Maria de Souza'],
  ['ÉRICA  DOS SANTOS', 'Érica  dos Santos', 'Érica  dos Santos'],
  ["D'ÁVILA", "D'ávila", "D'ávila"],
  ['ANALISTA DE RH E DP', 'Analista de Rh E Dp', 'Analista de RH E DP'],
  ['SÃO PAULO', 'São Paulo', 'SÃO Paulo'],
  ['DE', 'de', 'de'],
  ['', '', ''],
])(`"%s" is displayed as "%s" in a person's name and as "%s" in a job title`, (text, person, jobTitle) => {
  expect(new PersonNamePipe().transform(text)).toBe(person);
  expect(new JobTitlePipe().transform(text)).toBe(jobTitle);
});
