import { expect, it } from 'vitest';
import { findSurveyForTicket, toServiceDeskSurveyRecord } from './surveys';

it('a completed survey is converted to the format of the service desk', () => {
  const { nome, idSolicitacao, perguntas } = toServiceDeskSurveyRecord(
    findSurveyForTicket({ surveyKind: 'Comunicação' })!,
    7,
    ['50', '20', '30', '10'],
    '',
  );
  expect([nome, idSolicitacao]).toEqual(['Pesquisa Comunicação', '7']);
  expect(perguntas.map(({ seguencia, resposta }) => [seguencia, resposta])).toEqual([
    ['10', '50'],
    ['20', '20'],
    ['30', '30'],
    ['40', '10'],
  ]);
  expect(perguntas[0].pergunta).toMatch(/^ Referente/);
  expect(perguntas[0].lstPossiveisRespostas.slice(3)).toEqual([
    { resposta: '40', texto: 'Insatisfatório', selecionada: '0' },
    { resposta: '50', texto: 'Muito Insatisfatório', selecionada: '1' },
  ]);
  const service = toServiceDeskSurveyRecord(
    findSurveyForTicket({ surveyKind: 'TI' })!,
    'a1',
    ['10', '20', '30'],
    'Obrigada',
  );
  expect([service.nome, service.comentario]).toEqual(['PesquisaTI', 'Obrigada']);
  expect(service.perguntas[2].lstPossiveisRespostas[2].texto).toBe('regular');
  expect(findSurveyForTicket({ surveyKind: 'ti' })).toBeUndefined();
});
