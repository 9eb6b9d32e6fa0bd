import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of, throwError } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { Account } from '../../services/account';
import { Api } from '../../services/server/api';
import { LocalError } from '../../services/server/server-errors';
import type { Ticket } from './records';
import { ServiceDeskGateway } from './service-desk-gateway';

const LIST_ADDRESS = { type: 'SERVICE_DESK_GENERAL_LIST_FILTER', url: 'https://desk.invalid/list?q=' };

function createGateway(addressLists: object[][], result = '[]', externalCode?: string) {
  const get = vi.fn((_path: string, _query?: object) => of({ result }));
  const send = vi.fn(() => of(''));
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: { get, getList: () => of(addressLists.shift()), send } },
      { provide: Account, useValue: { loggedUser: () => ({ externalCode }) } },
    ],
  });
  return { desk: TestBed.inject(ServiceDeskGateway), get, send };
}

it("a search text can't change the address that the server calls", async () => {
  const { desk, get } = createGateway([[LIST_ADDRESS]], '[]', '10001');
  await firstValueFrom(desk.listTickets({ ticketNumber: '0', statusCode: '../admin?x=1#' }));
  expect(get).toHaveBeenLastCalledWith('/system/jsonParse', {
    url: 'https://desk.invalid/list?q=10001/0/..%2Fadmin%3Fx%3D1%23/0',
  });
});

it("tickets can be loaded as soon as an administrator has configured the service desk's address", async () => {
  const { desk } = createGateway([[], [LIST_ADDRESS]], '[]', '10001');
  const list = () => firstValueFrom(desk.listTickets({ ticketNumber: '0', statusCode: 'T' }));
  await expect(list()).rejects.toThrow(LocalError);
  await expect(list()).resolves.toEqual([]);
});

it.each(['<html>', '{}', 'null'])(
  'listTickets fails if the service desk returns %s instead of a list',
  async (result) => {
    const { desk } = createGateway([[LIST_ADDRESS]], result, '10001');
    await expect(firstValueFrom(desk.listTickets({ ticketNumber: '0', statusCode: 'T' }))).rejects.toThrow();
  },
);

it.each([
  [1, 'first attempt', false, '<html>'],
  [1, 'retry, the ticket lacks the file', true, '[{ "url": "https://files.invalid/b.jpg" }]'],
  [1, 'retry, the service desk returns no list of files', true, ''],
  [0, 'retry, the ticket already has the file', true, '[{ "url": "https://files.invalid/a.jpg" }]'],
])('attachFile sends the file %i times (%s)', async (expectedRequests, _, isRetry, result) => {
  const urls = ['LIST', 'INSERT'].map((call) => ({ type: `SERVICE_DESK_${call}_ATTACHMENT`, url: call }));
  const { desk, send } = createGateway([urls], result);
  const file = { name: 'a.jpg', address: 'https://files.invalid/a.jpg', description: 'A tela' };
  await firstValueFrom(desk.attachFile(1, file, isRetry));
  expect(send).toHaveBeenCalledTimes(expectedRequests);
});

it('listTickets skips an empty row that the service desk returns', async () => {
  const { desk } = createGateway(
    [[LIST_ADDRESS]],
    '[null, { "id": 1, "categoria": null }, { "id": 2, "categoria": "A.B" }]',
    '1',
  );
  const tickets = await firstValueFrom(desk.listTickets({ ticketNumber: '0', statusCode: 'T' }));
  expect(tickets.map(({ id, title }) => [id, title])).toEqual([
    [1, ''],
    [2, 'B'],
  ]);
});

it("retrying a status change succeeds if only the server's response was lost", async () => {
  const loseResponse = () => throwError(() => new HttpErrorResponse({ status: 0 }));
  const savedComments: object[] = [];
  let isOnline = true;
  const get = (_path: string, { url }: { url: string }) => {
    const rows = url.startsWith('LIST_COMMENTS') ? savedComments : [{ id: 1, status: 'Em Atendimento' }];
    return isOnline ? of({ result: JSON.stringify(rows) }) : loseResponse();
  };
  const send = () => {
    if (savedComments.length) return throwError(() => new HttpErrorResponse({ status: 409 }));
    savedComments.push({ nome: 'Ana', descricao: 'Oi', data: '' });
    isOnline = false;
    return loseResponse();
  };
  const urls = ['LIST_COMMENTS', 'CHANGE_STATUS', 'GENERAL_LIST_FILTER'].map((url) => ({
    type: `SERVICE_DESK_${url}`,
    url,
  }));
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: { get, getList: () => of(urls), send } },
      { provide: Account, useValue: { loggedUser: () => ({ externalCode: '1' }) } },
    ],
  });
  const ticket = { id: 1, taskId: 1, number: '1', status: 'Aguardando resposta Cliente' } as Ticket;
  const change = () =>
    firstValueFrom(TestBed.inject(ServiceDeskGateway).changeTicketStatus(ticket, 'WIP', 'Oi', []));
  vi.useFakeTimers();
  const firstAttempt = expect(change()).rejects.toBeDefined();
  await vi.advanceTimersByTimeAsync(5_000);
  await firstAttempt;
  vi.useRealTimers();
  isOnline = true;
  expect(await change()).toBe(true);
});

it('listTickets sends no request if the user has no service desk code', async () => {
  const { desk, get } = createGateway([[LIST_ADDRESS]]);
  await expect(firstValueFrom(desk.listTickets({ ticketNumber: '0', statusCode: 'T' }))).rejects.toThrow(
    LocalError,
  );
  expect(get).not.toHaveBeenCalled();
});
