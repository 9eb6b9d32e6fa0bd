import { TestBed } from '@angular/core/testing';
import { defer, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DatabaseStore } from '../../platform/device-stores';
import { Drafts } from '../../services/drafts';
import { createServerUnreachableError } from '../../services/server/request-retries';
import { MemoryStore } from '../../testing/memory-store';
import { Outbox, type ServerMessage } from './outbox';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it.each([
  ['with ids', true],
  ['without ids', false],
])(
  'if only the first of two equal texts arrives, the second is restored (the server returns messages %s)',
  async (_case, hasIds) => {
    TestBed.configureTestingModule({ providers: [{ provide: DatabaseStore, useClass: MemoryStore }] });
    const stored: ServerMessage[] = [];
    const send = (isArriving: boolean) =>
      TestBed.inject(Outbox).send('page', 'Sim', {
        // The page has not refreshed since the first text was sent.
        getMessages: () => [],
        loadMessages: () => of([...stored]),
        send: (text) =>
          defer(() => {
            if (!isArriving) return throwError(createServerUnreachableError);
            return of(stored.push({ id: hasIds ? 1 : undefined, text, isOwn: true }));
          }),
      });
    const outcomes = Promise.all([send(true), send(false)]);
    await vi.advanceTimersByTimeAsync(4_000);
    expect((await outcomes).map(({ ok }) => ok)).toEqual([true, false]);
    expect(TestBed.inject(Drafts).readDraft('page')).toBe('Sim\n');
  },
);

it.each([
  ['keeps the space after a mention at the end', 'Obrigado, @bruno.lima ', 'Obrigado, @bruno.lima '],
  ['removes other spaces and line breaks at the end', 'Obrigado \n', 'Obrigado'],
])('%s of a sent text', async (_case, typed, sent) => {
  TestBed.configureTestingModule({ providers: [{ provide: DatabaseStore, useClass: MemoryStore }] });
  const send = vi.fn(() => of(undefined));
  await TestBed.inject(Outbox).send('page', typed, {
    getMessages: () => [],
    loadMessages: () => of([]),
    send,
  });
  expect(send).toHaveBeenCalledWith(sent, expect.anything());
});
