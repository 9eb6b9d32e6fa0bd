import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { GeneralStore } from '../../platform/store';
import { AppEvents } from '../../services/app-events';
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
  /** Requests a refresh twice, which must lead to a single one. */
  const renew = async () => {
    rows.refresh();
    TestBed.inject(AppEvents).publish('doRefresh');
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { rows, answer, fail, load, store, choose, renew };
}

it('ignores the response to a page request after a reload', () => {
  const { rows, answer } = list();
  answer(0, ['a', 'b']);
  rows.next();
  rows.reload();
  answer(2, ['x', 'y']);
  answer(1, ['c', 'd']);
  expect(rows.rows()).toEqual(['x', 'y']);
});

it('fails when the response is not a list, and is empty when the response is null', () => {
  const { rows, answer } = list();
  answer(0, { message: 'Manutenção' } as never);
  expect(rows.state()).toBe('failed');
  rows.reload();
  answer(1, null as never);
  expect(rows.state()).toBe('loaded');
});

it('loads one page at a time, repeats a failed page and leaves out rows that are already in the list', () => {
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

it('ends at an empty page, and continues after a reload', () => {
  const { rows, answer } = list();
  answer(0, ['a', 'b']);
  rows.next();
  answer(1, []);
  expect([rows.hasMore(), rows.rows()]).toEqual([false, ['a', 'b']]);
  rows.reload();
  answer(2, ['x', 'a']);
  expect(rows.hasMore()).toBe(true);
});

it('keeps its rows when a reload fails', () => {
  const { rows, answer, fail } = list();
  answer(0, ['a', 'b']);
  rows.reload();
  fail(1);
  expect([rows.state(), rows.rows()]).toEqual(['failed', ['a', 'b']]);
  rows.reload();
  answer(2, ['c']);
  expect([rows.state(), rows.rows()]).toEqual(['loaded', ['c']]);
});

it('loads again for another filter, and keeps the previous rows only until a response, a failure or a time limit', () => {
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

it('displays the stored rows first, and writes changed rows to the device at most once a second', async () => {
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

it('refreshes all loaded pages, and keeps rows that were pushed out or changed by the user meanwhile', async () => {
  const { rows, answer, load, renew } = list();
  answer(0, ['a', 'b']);
  rows.next();
  answer(1, ['c', 'd']);
  await renew();
  expect(load.mock.calls.slice(2)).toEqual([
    [0, 2],
    [2, 2],
  ]);
  answer(2, ['new', 'a']);
  // Someone has added another row between the two responses.
  answer(3, ['a', 'b']);
  // "c" and "d" have moved to a later page. They stay, since the user may be reading them.
  expect(rows.rows()).toEqual(['new', 'a', 'b', 'c', 'd']);
  await renew();
  expect(load).toHaveBeenCalledTimes(7);
  answer(4, ['new', 'a']);
  answer(5, ['c', 'd']);
  answer(6, []);
  expect(rows.rows()).toEqual(['new', 'a', 'c', 'd']);
  await renew();
  rows.remove((row) => row === 'a');
  answer(7, ['new', 'a']);
  answer(8, ['c', 'd']);
  expect(rows.rows()).toEqual(['new', 'c', 'd']);
});

it('refreshes again after a page that was loading when the data changed', async () => {
  const { rows, answer, load, renew } = list();
  answer(0, ['a', 'b']);
  rows.next();
  await renew();
  expect(load).toHaveBeenCalledTimes(2);
  answer(1, ['c']);
  await renew();
  answer(2, ['a', 'C']);
  answer(3, []);
  expect(rows.rows()).toEqual(['a', 'C']);
});

it('loads the page after the next one when others have added so many rows that the next one is already in the list', async () => {
  const { rows, answer, load, renew } = list();
  answer(0, ['a', 'b']);
  await renew();
  answer(1, ['new', 'a']);
  await renew();
  answer(2, ['newer', 'new']);
  answer(3, ['a', 'b']);
  rows.next();
  answer(4, ['a', 'b']);
  await Promise.resolve();
  expect(load).toHaveBeenLastCalledWith(4, 2);
  answer(5, ['c']);
  expect(rows.rows()).toEqual(['newer', 'new', 'a', 'b', 'c']);
});

it('refreshes the first five pages of a long list and keeps the rows after them', async () => {
  const { rows, answer, load, renew } = list();
  const page = (i: number) => [`${i}a`, `${i}b`];
  let asked = 0;
  const answerAll = (all: string[]) => {
    for (let i = 0; i < all.length; i += 2) answer(asked++, all.slice(i, i + 2));
  };
  answerAll(page(0));
  for (let i = 1; i < 7; i++) {
    rows.next();
    answerAll(page(i));
  }
  await renew();
  answerAll(['new', ...[0, 1, 2, 3].flatMap(page), '4a']);
  expect(load).toHaveBeenCalledTimes(12);
  expect(rows.rows()).toEqual(['new', ...[0, 1, 2, 3, 4, 5, 6].flatMap(page)]);

  // Someone has deleted two rows, so the next page begins two rows earlier.
  await renew();
  answerAll(['0b', ...[1, 2, 3, 4].flatMap(page), '5a']);
  rows.next();
  expect(load).toHaveBeenLastCalledWith(12, 2);
  answerAll(['6b', '7a']);
  expect(rows.rows()).toEqual(['0b', ...[1, 2, 3, 4, 5, 6].flatMap(page), '7a']);

  await renew();
  const others = Array.from({ length: 10 }, (_, i) => `other ${i}`);
  answerAll(others);
  expect(rows.rows()).toEqual(others);
  rows.next();
  expect(load).toHaveBeenLastCalledWith(10, 2);
});

it('refreshes the pages near the viewport at once, and other pages when the user scrolls to them', async () => {
  const { rows, answer, load, renew } = list();
  const scrollTo = async (start: number, end: number) => {
    rows.displayed.set({ start, end });
    TestBed.tick();
    await new Promise((resolve) => setTimeout(resolve));
  };
  const asked = () => load.mock.calls.slice(10).map(([offset]) => offset);
  for (let i = 0; i < 10; i++) {
    if (i) rows.next();
    answer(i, [`${i}a`, `${i}b`]);
  }
  await scrollTo(13, 16);
  await renew();
  expect(asked()).toEqual([12, 14]);
  // Someone has deleted "6b" and added a row at the beginning of the list.
  answer(10, ['5b', '6a']);
  answer(11, ['7a', '7b']);
  expect(rows.rows().slice(10, 16)).toEqual(['5a', '5b', '6a', '7a', '7b', '8a']);
  await scrollTo(12, 15);
  expect(asked()).toHaveLength(2);
  await scrollTo(0, 2);
  expect(asked()).toEqual([12, 14, 0]);
  answer(12, ['new', '0a']);
  expect(rows.rows().slice(0, 3)).toEqual(['new', '0a', '0b']);
});

it('removes a row that others have deleted at the edge of a refreshed page', async () => {
  const { rows, answer, load, renew } = list();
  for (let i = 0; i < 10; i++) {
    if (i) rows.next();
    answer(i, [`${i}a`, `${i}b`]);
  }
  rows.displayed.set({ start: 12, end: 15 });
  TestBed.tick();
  await renew();
  expect(load.mock.calls.slice(10)).toEqual([
    [11, 2],
    [13, 2],
  ]);
  // Someone has deleted "6a".
  answer(10, ['5b', '6b']);
  answer(11, ['7a', '7b']);
  expect(rows.rows().slice(10, 15)).toEqual(['5a', '5b', '6b', '7a', '7b']);
});
