import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { DatabaseStore } from '../../platform/device-stores';
import { AppEvents, STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../../services/app-events';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from './paged-list';

afterEach(() => vi.useRealTimers());

function createList(stored?: string[], pageSize = 2) {
  const store = {
    get: () => (stored ? Promise.resolve(stored) : Promise.reject(new Error('missing'))),
    set: vi.fn(() => Promise.resolve()),
    takePreloadedList: () => undefined,
  };
  TestBed.configureTestingModule({ providers: [{ provide: DatabaseStore, useValue: store }] });
  const responses: Subject<string[]>[] = [];
  const filter = signal<string | undefined>('all');
  const load = vi.fn((_offset: number, _size: number) =>
    filter() === undefined ? undefined : (responses.push(new Subject()), responses.at(-1)!),
  );
  const rows = TestBed.runInInjectionContext(
    () =>
      new PagedList<string>(pageSize, load, {
        storageKey: stored && 'rows',
        key: (row) => row.toLowerCase(),
      }),
  );
  TestBed.tick();
  const respond = (i: number, page: string[]) => (responses[i].next(page), responses[i].complete());
  const fail = (i: number) => responses[i].error(new Error('offline'));
  const choose = (value?: string) => (filter.set(value), TestBed.tick());
  /** Requests two refreshes at the same time, of which the list must run only one. */
  const refreshTwice = async () => {
    // If the list has just started a refresh by itself, the requested refresh replaces it.
    await Promise.resolve();
    rows.refresh();
    TestBed.inject(AppEvents).publish('doRefresh');
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { rows, respond, fail, load, store, choose, refreshTwice };
}

it('PagedList ignores the result of an older request after a reload', () => {
  const { rows, respond } = createList();
  respond(0, ['a', 'b']);
  rows.loadNextPage();
  rows.reload();
  respond(2, ['x', 'y']);
  respond(1, ['c', 'd']);
  expect(rows.rows()).toEqual(['x', 'y']);
});

it('PagedList reports an error if the server returns something other than a list', () => {
  const { rows, respond } = createList();
  respond(0, { message: 'Manutenção' } as never);
  expect(rows.state()).toBe('failed');
  rows.reload();
  respond(1, null as never);
  expect(rows.state()).toBe('loaded');
});

it('PagedList loads a page again if loading it has failed', () => {
  const { rows, respond, fail, load } = createList();
  rows.loadNextPage();
  expect(load).toHaveBeenCalledTimes(1);
  respond(0, ['a', 'b']);
  rows.loadNextPage();
  fail(1);
  expect(rows.hasNextPageFailed()).toBe(true);
  rows.loadNextPage();
  expect(load).toHaveBeenLastCalledWith(2, 2);
  respond(2, ['b', 'c']);
  expect(rows.rows()).toEqual(['a', 'b', 'c']);
  expect(rows.hasNextPageFailed()).toBe(false);
});

it('PagedList stops loading pages after an empty page', () => {
  const { rows, respond } = createList();
  respond(0, ['a', 'b']);
  rows.loadNextPage();
  respond(1, []);
  expect([rows.hasNextPage(), rows.rows()]).toEqual([false, ['a', 'b']]);
  rows.reload();
  respond(2, ['x', 'a']);
  expect(rows.hasNextPage()).toBe(true);
});

it('PagedList keeps its rows when reloading fails', () => {
  const { rows, respond, fail } = createList();
  respond(0, ['a', 'b']);
  rows.reload();
  fail(1);
  expect([rows.state(), rows.rows()]).toEqual(['failed', ['a', 'b']]);
  rows.reload();
  respond(2, ['c']);
  expect([rows.state(), rows.rows()]).toEqual(['loaded', ['c']]);
});

it('PagedList keeps the previous rows while it loads the rows of another filter', () => {
  vi.useFakeTimers();
  const { rows, respond, fail, choose, load } = createList();
  respond(0, ['a', 'b']);
  rows.loadNextPage();
  choose('mine');
  expect(load).toHaveBeenLastCalledWith(0, 2);
  respond(1, ['c']);
  expect(rows.rows()).toEqual(['a', 'b']);
  respond(2, ['m']);
  expect(rows.rows()).toEqual(['m']);

  choose('new');
  fail(3);
  expect(rows.rows()).toEqual([]);
  rows.loadNextPage();
  expect(load).toHaveBeenLastCalledWith(0, 2);
  respond(4, ['n']);

  choose('old');
  vi.advanceTimersByTime(1_000);
  expect([rows.state(), rows.rows()]).toEqual(['loading', []]);
  respond(5, ['o']);
  choose(undefined);
  expect([rows.state(), rows.rows()]).toEqual(['idle', []]);
});

it('PagedList displays the rows stored on the device until the server responds', async () => {
  vi.useFakeTimers();
  const { rows, respond, store } = createList(['a']);
  await Promise.resolve();
  await Promise.resolve();
  expect(rows.rows()).toEqual(['a']);
  respond(0, ['a']);
  vi.runAllTimers();
  expect(store.set).not.toHaveBeenCalled();
  rows.reload();
  respond(1, ['b']);
  for (const row of ['c', 'd', 'e']) rows.changeRows(() => [row]);
  vi.runAllTimers();
  expect(store.set.mock.calls).toEqual([
    ['rows', ['b']],
    ['rows', ['e']],
  ]);
});

it('PagedList refreshes all pages that it has loaded', async () => {
  const { rows, respond, load, refreshTwice } = createList();
  respond(0, ['a', 'b']);
  rows.loadNextPage();
  respond(1, ['c', 'd']);
  await refreshTwice();
  expect(load.mock.calls.slice(2)).toEqual([
    [0, 2],
    [2, 2],
  ]);
  respond(2, ['new', 'a']);
  // Another user has added a row between the two responses.
  respond(3, ['a', 'b']);
  // "c" and "d" are now on a later page. The list keeps them, because the user may be reading them.
  expect(rows.rows()).toEqual(['new', 'a', 'b', 'c', 'd']);
  await refreshTwice();
  expect(load).toHaveBeenCalledTimes(7);
  respond(4, ['new', 'a']);
  respond(5, ['c', 'd']);
  respond(6, []);
  expect(rows.rows()).toEqual(['new', 'a', 'c', 'd']);
  await refreshTwice();
  rows.removeRows((row) => row === 'a');
  respond(7, ['new', 'a']);
  respond(8, ['c', 'd']);
  respond(9, []);
  expect(rows.rows()).toEqual(['new', 'c', 'd']);
});

it('after a removal, PagedList refreshes only when the server no longer returns stale data', () => {
  vi.useFakeTimers();
  const { rows, respond, load } = createList();
  respond(0, ['a', 'b']);
  rows.removeRows((row) => row === 'a');
  rows.refresh();
  vi.advanceTimersByTime(STALE_DATA_PERIOD_AFTER_CHANGE_MS);
  expect(load).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1_000);
  expect(load).toHaveBeenCalledTimes(2);
});

it('PagedList waits for a running request before it refreshes the rows', async () => {
  const { rows, respond, load, refreshTwice } = createList();
  respond(0, ['a', 'b']);
  rows.loadNextPage();
  await refreshTwice();
  expect(load).toHaveBeenCalledTimes(2);
  respond(1, ['c']);
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(4));
  respond(2, ['a', 'C']);
  respond(3, []);
  expect(rows.rows()).toEqual(['a', 'C']);
});

it('PagedList sends one request for a new filter, even if a refresh was waiting for the old rows', async () => {
  const { rows, respond, load, choose } = createList();
  rows.refresh();
  choose('open');
  await Promise.resolve();
  respond(1, ['b']);
  await new Promise((resolve) => setTimeout(resolve));
  expect(load).toHaveBeenCalledTimes(2);
  expect(rows.rows()).toEqual(['b']);
});

it('PagedList skips a page if all its rows are already in the list', async () => {
  const { rows, respond, load, refreshTwice } = createList();
  respond(0, ['a', 'b']);
  await refreshTwice();
  respond(1, ['new', 'a']);
  await refreshTwice();
  respond(2, ['newer', 'new']);
  respond(3, ['a', 'b']);
  rows.loadNextPage();
  respond(4, ['a', 'b']);
  await Promise.resolve();
  expect(load).toHaveBeenLastCalledWith(4, 2);
  respond(5, ['c']);
  expect(rows.rows()).toEqual(['newer', 'new', 'a', 'b', 'c']);
});

it('PagedList refreshes the first five pages of a long list and keeps all other rows', async () => {
  const { rows, respond, load, refreshTwice } = createList();
  const page = (i: number) => [`${i}a`, `${i}b`];
  let requested = 0;
  const respondToAll = (all: string[]) => {
    for (let i = 0; i < all.length; i += 2) respond(requested++, all.slice(i, i + 2));
  };
  respondToAll(page(0));
  for (let i = 1; i < 7; i++) {
    rows.loadNextPage();
    respondToAll(page(i));
  }
  await refreshTwice();
  respondToAll(['new', ...[0, 1, 2, 3].flatMap(page), '4a']);
  expect(load).toHaveBeenCalledTimes(12);
  expect(rows.rows()).toEqual(['new', ...[0, 1, 2, 3, 4, 5, 6].flatMap(page)]);

  // Another user has deleted two rows, so the next page begins two rows earlier.
  await refreshTwice();
  respondToAll(['0b', ...[1, 2, 3, 4].flatMap(page), '5a']);
  rows.loadNextPage();
  expect(load).toHaveBeenLastCalledWith(12, 2);
  respondToAll(['6b', '7a']);
  expect(rows.rows()).toEqual(['0b', ...[1, 2, 3, 4, 5, 6].flatMap(page), '7a']);

  await refreshTwice();
  const others = Array.from({ length: 10 }, (_, i) => `other ${i}`);
  respondToAll(others);
  expect(rows.rows()).toEqual(others);
  rows.loadNextPage();
  expect(load).toHaveBeenLastCalledWith(10, 2);
});

it('PagedList refreshes the visible rows first', async () => {
  const { rows, respond, load, refreshTwice } = createList();
  const scrollTo = async (start: number, end: number) => {
    rows.displayedRowRange.set({ start, end });
    TestBed.tick();
    await new Promise((resolve) => setTimeout(resolve));
  };
  const requested = () => load.mock.calls.slice(10).map(([offset]) => offset);
  for (let i = 0; i < 10; i++) {
    if (i) rows.loadNextPage();
    respond(i, [`${i}a`, `${i}b`]);
  }
  await scrollTo(13, 16);
  await refreshTwice();
  expect(requested()).toEqual([12, 14]);
  // Another user has deleted "6b" and added a row at the beginning of the list.
  respond(10, ['5b', '6a']);
  respond(11, ['7a', '7b']);
  expect(rows.rows().slice(10, 16)).toEqual(['5a', '5b', '6a', '7a', '7b', '8a']);
  await scrollTo(12, 15);
  expect(requested()).toHaveLength(2);
  await scrollTo(0, 2);
  expect(requested()).toEqual([12, 14, 0]);
  respond(12, ['new', '0a']);
  expect(rows.rows().slice(0, 3)).toEqual(['new', '0a', '0b']);
});

it('PagedList removes a row that another user has deleted', async () => {
  const { rows, respond, load, refreshTwice } = createList();
  for (let i = 0; i < 10; i++) {
    if (i) rows.loadNextPage();
    respond(i, [`${i}a`, `${i}b`]);
  }
  rows.displayedRowRange.set({ start: 12, end: 15 });
  TestBed.tick();
  await refreshTwice();
  expect(load.mock.calls.slice(10)).toEqual([
    [11, 2],
    [13, 2],
  ]);
  // Another user has deleted "6a".
  respond(10, ['5b', '6b']);
  respond(11, ['7a', '7b']);
  expect(rows.rows().slice(10, 15)).toEqual(['5a', '5b', '6b', '7a', '7b']);
});

it('PagedList refreshes a list that the server returns in a single response', async () => {
  const { rows, respond, refreshTwice } = createList(undefined, PAGE_SIZE_FOR_ALL_ROWS);
  respond(0, ['a', 'b']);
  await refreshTwice();
  respond(1, ['a', 'c']);
  expect(rows.rows()).toEqual(['a', 'c']);
});

/** Creates a list with a server that returns a part of `server.rows`, like the company's server. */
function createListWithServer(
  serverRows: string,
  toResponse = (rows: string[], offset: number) => rows.slice(offset, offset + 2),
) {
  const server = { rows: serverRows.split(' ') };
  const load = vi.fn((offset: number) => of(toResponse(server.rows, offset)));
  const list = TestBed.runInInjectionContext(() => new PagedList<string>(2, load, { key: (row) => row }));
  TestBed.tick();
  const runTimers = () => new Promise((resolve) => setTimeout(resolve));
  const loadAllPages = async () => {
    for (let i = 0; i < 20 && list.hasNextPage(); i++) {
      list.loadNextPage();
      await runTimers();
    }
  };
  return { server, list, load, loadAllPages, runTimers };
}

it.each([
  ['adds a row at the top', 'new a b c d e f g'],
  ['adds rows that fill a whole page', 'new newer a b c d e f g'],
  ['moves a row to the next page', 'a c d new b e f g'],
  ['moves a row to the previous page', 'a f b c d e g'],
  ['moves the first row to the end', 'b c d e f g a'],
])(
  'PagedList displays all rows in the order of the server if another user %s meanwhile',
  async (_, changed) => {
    const { server, list, loadAllPages } = createListWithServer('a b c d e f g');
    list.loadNextPage();
    server.rows = changed.split(' ');
    await loadAllPages();
    expect(list.rows().join(' ')).toBe(changed);
  },
);

it.each([
  ['the whole list', (rows: string[]) => [...rows]],
  ['all rows from the offset on', (rows: string[], offset: number) => rows.slice(offset)],
])(
  'PagedList requests no further pages if the server returns %s, and removes deleted rows',
  async (_, toResponse) => {
    const { server, list, load, loadAllPages, runTimers } = createListWithServer('a b c d e f g', toResponse);
    await loadAllPages();
    expect(load).toHaveBeenCalledTimes(2);
    server.rows = ['b', 'c', 'e', 'f'];
    list.refresh();
    await runTimers();
    expect(list.rows()).toEqual(server.rows);
    expect(load).toHaveBeenCalledTimes(3);
    expect(list.hasNextPage()).toBe(false);
  },
);

it('PagedList loads all pages of a server that returns one more row than requested', async () => {
  const { server, list, loadAllPages } = createListWithServer('a b c d e f g', (rows, offset) =>
    rows.slice(offset, offset + 3),
  );
  list.refresh();
  await loadAllPages();
  expect(list.rows()).toEqual(server.rows);
});

it('PagedList displays each row once if another user moves a row up to the visible rows', async () => {
  const { server, list, loadAllPages, runTimers } = createListWithServer('a b c d e f g h');
  const scrollTo = async (start: number, end: number) => {
    list.displayedRowRange.set({ start, end });
    TestBed.tick();
    await runTimers();
  };
  await loadAllPages();
  await scrollTo(3, 6);
  server.rows = 'a b h c d e f g'.split(' ');
  list.refresh();
  await runTimers();
  expect([...list.rows()].sort()).toEqual([...server.rows].sort());
  await scrollTo(0, 4);
  await loadAllPages();
  expect(list.rows()).toEqual(server.rows);
});

it('PagedList keeps all rows if another user moves a row from below the refreshed pages to the top', async () => {
  const { server, list, loadAllPages, runTimers } = createListWithServer('a b c d e f g h i j k l');
  await loadAllPages();
  list.displayedRowRange.set({ start: 0, end: 2 });
  TestBed.tick();
  server.rows = 'k a b c d e f g h i j l'.split(' ');
  list.refresh();
  await runTimers();
  expect(list.rows()).toEqual(server.rows);
});
