import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { GeneralStore } from '../../platform/store';
import { PagedList } from './paged-list';

afterEach(() => vi.useRealTimers());

function list(stored?: string[]) {
  const store = {
    get: () => (stored ? Promise.resolve(stored) : Promise.reject(new Error('missing'))),
    set: vi.fn(() => Promise.resolve()),
    takeAhead: () => undefined,
  };
  TestBed.configureTestingModule({ providers: [{ provide: GeneralStore, useValue: store }] });
  const answers: Subject<string[]>[] = [];
  const filter = signal<string | undefined>('all');
  const load = vi.fn((_offset: number, _size: number) =>
    filter() === undefined ? undefined : (answers.push(new Subject()), answers.at(-1)!),
  );
  const rows = TestBed.runInInjectionContext(
    () =>
      new PagedList<string>(2, load, {
        storedAs: stored && 'rows',
        key: (row) => row.toLowerCase(),
      }),
  );
  TestBed.tick();
  const answer = (i: number, page: string[]) => (answers[i].next(page), answers[i].complete());
  const fail = (i: number) => answers[i].error(new Error('offline'));
  const choose = (value?: string) => (filter.set(value), TestBed.tick());
  return { rows, answer, fail, load, store, choose };
}

it('drops the answer of a page that a reload has overtaken', () => {
  const { rows, answer } = list();
  answer(0, ['a', 'b']);
  rows.next();
  rows.reload();
  answer(2, ['x', 'y']);
  answer(1, ['c', 'd']);
  expect(rows.rows()).toEqual(['x', 'y']);
});

it('takes an answer that is no list for a failure, and none for an empty list', () => {
  const { rows, answer } = list();
  answer(0, { message: 'Manutenção' } as never);
  expect(rows.state()).toBe('failed');
  rows.retry();
  answer(1, null as never);
  expect(rows.state()).toBe('loaded');
});

it('asks for one page at a time, repeats a failed one and leaves out rows that it has', () => {
  const { rows, answer, fail, load } = list();
  rows.next();
  expect(load).toHaveBeenCalledTimes(1);
  answer(0, ['a', 'b']);
  rows.next();
  fail(1);
  expect(rows.nextFailed()).toBe(true);
  rows.next();
  expect(load).toHaveBeenLastCalledWith(2, 2);
  answer(2, ['b', 'c']);
  expect(rows.rows()).toEqual(['a', 'b', 'c']);
  expect(rows.nextFailed()).toBe(false);
});

it('ends with an empty page, until it is loaded anew', () => {
  const { rows, answer } = list();
  answer(0, ['a', 'b']);
  rows.next();
  answer(1, []);
  expect([rows.hasMore(), rows.rows()]).toEqual([false, ['a', 'b']]);
  rows.reload();
  answer(2, ['x', 'a']);
  expect(rows.hasMore()).toBe(true);
});

it('keeps its rows when a reload fails, until another try succeeds', () => {
  const { rows, answer, fail } = list();
  answer(0, ['a', 'b']);
  rows.reload();
  fail(1);
  expect([rows.state(), rows.rows()]).toEqual(['failed', ['a', 'b']]);
  rows.retry();
  answer(2, ['c']);
  expect([rows.state(), rows.rows()]).toEqual(['loaded', ['c']]);
});

it('loads anew for another filter; the former rows give way to its answer, to a failure and to time', () => {
  vi.useFakeTimers();
  const { rows, answer, fail, choose, load } = list();
  answer(0, ['a', 'b']);
  rows.next();
  choose('mine');
  expect(load).toHaveBeenLastCalledWith(0, 2);
  answer(1, ['c']);
  expect(rows.rows()).toEqual(['a', 'b']);
  answer(2, ['m']);
  expect(rows.rows()).toEqual(['m']);

  choose('new');
  fail(3);
  expect(rows.rows()).toEqual([]);
  rows.next();
  expect(load).toHaveBeenLastCalledWith(0, 2);
  answer(4, ['n']);

  choose('old');
  vi.advanceTimersByTime(1_000);
  expect([rows.state(), rows.rows()]).toEqual(['loading', []]);
  answer(5, ['o']);
  choose(undefined);
  expect([rows.state(), rows.rows()]).toEqual(['idle', []]);
});

it('renews one page around the reader, and one that fails takes nothing away', () => {
  const { rows, answer, fail, load } = list();
  answer(0, ['a', 'b']);
  rows.next();
  answer(1, ['c', 'd']);
  rows.next();
  answer(2, ['e', 'f']);
  rows.reader = 3;
  rows.renew();
  expect(load).toHaveBeenCalledTimes(4);
  expect(load).toHaveBeenLastCalledWith(2, 2);
  fail(3);
  expect([rows.state(), rows.rows().length]).toEqual(['failed', 6]);
  rows.retry();
  answer(4, ['C', 'D']);
  expect([rows.state(), rows.rows()]).toEqual(['loaded', ['a', 'b', 'C', 'D', 'e', 'f']]);
});

it('finds a changed row again that others have moved down', async () => {
  const { rows, answer, load } = list();
  ['ab', 'cd'].forEach((page, i) => (answer(i, [...page]), !i && rows.next()));
  rows.reader = 2;
  rows.renew();
  answer(2, ['y', 'a']);
  await Promise.resolve();
  expect(load).toHaveBeenLastCalledWith(0, 4);
  answer(3, ['x', 'y', 'a', 'b']);
  expect(rows.rows()).toEqual(['x', 'y', 'a', 'b', 'c', 'd']);
});

it.each([
  ['the first row was deleted', 0, ['b', 'c'], 'bcdef'],
  ['a row was added', 0, ['new', 'a'], 'newabcdef'],
  ['the last row was deleted', 5, ['e'], 'abcde'],
  ['the last row was deleted, others follow', 5, ['e', 'g'], 'abcde'],
  ['rows came before the reader', 3, ['b', 'c'], 'abcdef'],
])('is in the server’s order after a change: %s', (_what, reader, page, after) => {
  const { rows, answer } = list();
  ['ab', 'cd', 'ef'].forEach((page, i) => (answer(i, [...page]), i < 2 && rows.next()));
  rows.reader = reader;
  rows.renew();
  answer(3, page);
  expect(rows.rows().join('')).toBe(after);
});

it('shows the stored rows first and writes only what differs, in few steps', async () => {
  vi.useFakeTimers();
  const { rows, answer, store } = list(['a']);
  await Promise.resolve();
  await Promise.resolve();
  expect(rows.rows()).toEqual(['a']);
  answer(0, ['a']);
  vi.runAllTimers();
  expect(store.set).not.toHaveBeenCalled();
  rows.reload();
  answer(1, ['b']);
  for (const row of ['c', 'd', 'e']) rows.change(() => [row]);
  vi.runAllTimers();
  expect(store.set.mock.calls).toEqual([
    ['rows', ['b']],
    ['rows', ['e']],
  ]);
});

it('catches up with all rows on show, unless something has happened here meanwhile', () => {
  const { rows, answer, load } = list();
  answer(0, ['a', 'b']);
  rows.next();
  answer(1, ['c', 'd']);
  rows.catchUp();
  expect(load).toHaveBeenLastCalledWith(0, 4);
  answer(2, ['new', 'a', 'b', 'c']);
  // The reader may be at the one that the new one has pushed out.
  expect(rows.rows()).toEqual(['new', 'a', 'b', 'c', 'd']);
  rows.catchUp();
  expect(load).toHaveBeenLastCalledWith(0, 5);
  answer(3, ['new', 'a', 'c', 'd']);
  expect(rows.rows()).toEqual(['new', 'a', 'c', 'd']);
  rows.catchUp();
  rows.remove((row) => row === 'a');
  answer(4, ['new', 'a', 'c', 'd']);
  expect(rows.rows()).toEqual(['new', 'c', 'd']);
});

it('asks on when others have added so much that the next page is known already', async () => {
  const { rows, answer, load } = list();
  answer(0, ['a', 'b']);
  rows.catchUp();
  answer(1, ['new', 'a']);
  rows.catchUp();
  answer(2, ['newer', 'new', 'a']);
  rows.next();
  answer(3, ['a', 'b']);
  await Promise.resolve();
  expect(load).toHaveBeenLastCalledWith(4, 2);
  answer(4, ['c']);
  expect(rows.rows()).toEqual(['newer', 'new', 'a', 'b', 'c']);
});

it('catches up with the first pages of a long list and keeps what follows them', () => {
  const { rows, answer, load } = list();
  const page = (i: number) => [`${i}a`, `${i}b`];
  answer(0, page(0));
  for (let i = 1; i < 7; i++) {
    rows.next();
    answer(i, page(i));
  }
  rows.catchUp();
  expect(load).toHaveBeenLastCalledWith(0, 10);
  answer(7, ['new', ...[0, 1, 2, 3].flatMap(page), '4a']);
  expect(rows.rows()).toEqual(['new', ...[0, 1, 2, 3, 4, 5, 6].flatMap(page)]);

  // Two are gone: the next page must not begin behind rows that nobody has seen.
  rows.catchUp();
  answer(8, ['0b', ...[1, 2, 3, 4].flatMap(page), '5a']);
  rows.next();
  expect(load).toHaveBeenLastCalledWith(12, 2);
  answer(9, ['6b', '7a']);
  expect(rows.rows()).toEqual(['0b', ...[1, 2, 3, 4, 5, 6].flatMap(page), '7a']);

  rows.catchUp();
  const others = Array.from({ length: 10 }, (_, i) => `other ${i}`);
  answer(10, others);
  expect(rows.rows()).toEqual(others);
  rows.next();
  expect(load).toHaveBeenLastCalledWith(10, 2);
});
