import { TestBed } from '@angular/core/testing';
import { of, Subject, throwError } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { DatabaseStore } from '../platform/device-stores';
import { MemoryStore } from '../testing/memory-store';
import { Account } from './account';
import { PresenceLog } from './presence-log';
import { Api } from './server/api';

function open(store: MemoryStore, userId = 1) {
  const send = vi.fn<(method: string, path: string, body: { id: number }[]) => unknown>(() => of('OK'));
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      { provide: DatabaseStore, useValue: store },
      { provide: Api, useValue: { withoutRefresh: { send } } },
      { provide: Account, useValue: { loggedUser: () => ({ id: userId }) } },
    ],
  });
  const sent = () =>
    send.mock.calls.map(([, path, badges]) => [path.split('/')[4], badges.map(({ id }) => id)]);
  return { log: TestBed.inject(PresenceLog), send, sent };
}

it('unsent attendance records are sent only while the user who added them is signed in', async () => {
  const store = new MemoryStore();
  const first = open(store);
  first.send.mockReturnValue(throwError(() => new Error('offline')));
  await first.log.logScannedBadge(7, { id: 1 });
  await first.log.logScannedBadge(7, { id: 2 });
  await first.log.logScannedBadge(8, { id: 3 });
  await first.log.sendStoredLogEntries();

  const colleague = open(store, 2);
  await colleague.log.sendStoredLogEntries();
  expect(colleague.sent()).toEqual([]);

  const second = open(store);
  await second.log.sendStoredLogEntries();
  await second.log.sendStoredLogEntries();
  expect(second.sent()).toEqual([
    ['7', [1, 2]],
    ['8', [3]],
  ]);
});

it('an attendance record is sent only once, even if the server responds slowly', async () => {
  const { log, send, sent } = open(new MemoryStore());
  const response = new Subject<string>();
  send.mockReturnValueOnce(response);
  await log.logScannedBadge(7, { id: 1 });
  const sending = log.sendStoredLogEntries();
  await log.sendStoredLogEntries();
  await log.logScannedBadge(7, { id: 2 });
  response.next('OK');
  await sending;
  await log.sendStoredLogEntries();
  expect(sent()).toEqual([
    ['7', [1]],
    ['7', [2]],
  ]);
});

it('each attendance record is sent once, even if two browser windows are open', async () => {
  const store = new MemoryStore();
  const [firstWindow, secondWindow] = [open(store), open(store)];
  await firstWindow.log.logScannedBadge(7, { id: 1 });
  await secondWindow.log.logScannedBadge(7, { id: 2 });
  await firstWindow.log.sendStoredLogEntries();
  await secondWindow.log.sendStoredLogEntries();
  expect([...firstWindow.sent(), ...secondWindow.sent()]).toEqual([['7', [1, 2]]]);
});
