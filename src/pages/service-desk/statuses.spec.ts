import { expect, it } from 'vitest';
import { convertSearchTextToTicketFilter, getTaskProgress, getTicketProgress } from './statuses';

it('the ticket search accepts a status name, a ticket number or a status code', () => {
  const read = (text: string) => {
    const { ticketNumber, statusCode } = convertSearchTextToTicketFilter(text);
    return [ticketNumber, statusCode];
  };
  expect(
    ['', ' ', 'FECHADO', 'em atendimento', 'aprovação em andamento', ' 123 ', 'Aberto ', 'abc'].map(read),
  ).toEqual([
    ['0', 'T'],
    ['0', 'T'],
    ['0', 'CL'],
    ['0', 'WIP'],
    ['0', 'APP'],
    [' 123 ', 'T'],
    ['0', 'aberto '],
    ['0', 'abc'],
  ]);
  const translate = (phrase: string) => (phrase === 'Fechado' ? 'Closed' : phrase);
  expect(convertSearchTextToTicketFilter('closed', translate).statusCode).toBe('CL');
});

it('the status of a ticket or task determines how many steps the progress bar marks', () => {
  expect(
    [
      { status: 'Aprovação em andamento', sla: 0 },
      { status: 'Aguardando fornecedor', sla: 2 },
      { status: 'Resolvido', sla: 1 },
      { status: 'Rejeitado', sla: 0 },
      { status: 'Aberto', sla: 3 },
      { status: 'Pendente', sla: 0 },
    ].map((ticket) => {
      const { reachedSteps, color } = getTicketProgress(ticket);
      return [reachedSteps, color];
    }),
  ).toEqual([
    [1, 'secondary'],
    [3, 'warning'],
    [4, 'danger'],
    [5, 'secondary'],
    [0, ''],
    [0, 'secondary'],
  ]);
  expect(
    ['Aguardar', 'Pendente', 'Aprovado', 'Rejeitado', 'Concluida', '?'].map(
      (status) => getTaskProgress(status).reachedSteps,
    ),
  ).toEqual([0, 2, 3, 4, 5, 0]);
});
