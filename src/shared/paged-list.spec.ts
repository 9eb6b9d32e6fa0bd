import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { GeneralStore } from '../platform/store';
import { PagedList } from './paged-list';

function list(stored?: string[]) {
  const store = {
    get: () => (stored ? Promise.resolve(stored) : Promise.reject(new Error('missing'))),
    set: vi.fn(() => Promise.resolve()),
  };
  TestBed.configureTestingModule({ providers: [{ provide: GeneralStore, useValue: store }] });
  const answers: Subject<string[]>[] = [];
  const load = vi.fn(() => (answers.push(new Subject()), answers.at(-1)!));
  const rows = TestBed.runInInjectionContext(
    () => new PagedList<string>(2, load, stored && { storedAs: 'rows' }),
  );
  const answer = (i: number, page: string[]) => (answers[i].next(page), answers[i].complete());
  return { rows, answers, answer, load, store };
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

it('asks for one page at a time and repeats a failed one', () => {
  const { rows, answers, answer, load } = list();
  rows.next();
  expect(load).toHaveBeenCalledTimes(1);
  answer(0, ['a', 'b']);
  rows.next();
  answers[1].error(new Error('offline'));
  rows.next();
  expect(load).toHaveBeenLastCalledWith(2, 2);
  expect(rows.rows()).toEqual(['a', 'b']);
});

it('begins again at the first page when a failed search has left no rows', () => {
  const { rows, answers, answer, load } = list();
  answer(0, ['a', 'b']);
  rows.clear();
  rows.reload();
  answers[1].error(new Error('offline'));
  rows.next();
  expect(load).toHaveBeenLastCalledWith(0, 2);
});

it('renews every page on show and goes on after them', () => {
  const { rows, answer, load } = list();
  answer(0, ['a', 'b']);
  rows.next();
  answer(1, ['c', 'd']);
  rows.renew();
  answer(2, ['a', 'B']);
  expect(rows.rows()).toEqual(['a', 'b', 'c', 'd']);
  answer(3, ['c', 'd']);
  expect(rows.rows()).toEqual(['a', 'B', 'c', 'd']);
  rows.next();
  expect(load).toHaveBeenLastCalledWith(4, 2);
});

it('shows the stored rows first and writes only what differs', async () => {
  const { rows, answer, store } = list(['a']);
  await Promise.resolve();
  await Promise.resolve();
  expect(rows.rows()).toEqual(['a']);
  answer(0, ['a']);
  expect(store.set).not.toHaveBeenCalled();
  rows.reload();
  answer(1, ['b']);
  expect(store.set).toHaveBeenCalledWith('rows', ['b']);
});
