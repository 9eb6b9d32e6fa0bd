import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { Account } from '../../services/account';
import { Api } from '../../services/api';
import { DeskTrouble, ServiceDeskGateway } from './gateway';

const LIST = { type: 'SERVICE_DESK_GENERAL_LIST_FILTER', url: 'https://desk.invalid/list?q=' };

function gateway(tables: object[][], result = '[]', externalCode?: string) {
  const get = vi.fn((_path: string, _query?: object) => of({ result }));
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: { get, getList: () => of(tables.shift()) } },
      { provide: Account, useValue: { loggedUser: () => ({ externalCode }) } },
    ],
  });
  return { desk: TestBed.inject(ServiceDeskGateway), get };
}

it('keeps typed text within the address that the server gave', async () => {
  const { desk, get } = gateway([[LIST]], '[]', '10001');
  await firstValueFrom(desk.list({ number: '0', code: '../admin?x=1#' }));
  expect(get).toHaveBeenLastCalledWith('/system/jsonParse', {
    url: 'https://desk.invalid/list?q=10001/0/..%2Fadmin%3Fx%3D1%23/0',
  });
});

it('says what is missing instead of asking, and looks again at the next try', async () => {
  const { desk } = gateway([[], [LIST]], '[]', '10001');
  const list = () => firstValueFrom(desk.list({ number: '0', code: 'T' }));
  await expect(list()).rejects.toThrow(DeskTrouble);
  await expect(list()).resolves.toEqual([]);
});

it.each(['<html>', '{}', 'null'])('takes %s for a failure, not for an empty list', async (result) => {
  const { desk } = gateway([[LIST]], result, '10001');
  await expect(firstValueFrom(desk.list({ number: '0', code: 'T' }))).rejects.toThrow();
});

it('shows tickets also where the desk knows little of one', async () => {
  const { desk } = gateway(
    [[LIST]],
    '[null, { "id": 1, "categoria": null }, { "id": 2, "categoria": "A.B" }]',
    '1',
  );
  const tickets = await firstValueFrom(desk.list({ number: '0', code: 'T' }));
  expect(tickets.map(({ id, title }) => [id, title])).toEqual([
    [1, ''],
    [2, 'B'],
  ]);
});

it('does not ask for the tickets of nobody', async () => {
  const { desk, get } = gateway([[LIST]]);
  await expect(firstValueFrom(desk.list({ number: '0', code: 'T' }))).rejects.toThrow(DeskTrouble);
  expect(get).not.toHaveBeenCalled();
});
