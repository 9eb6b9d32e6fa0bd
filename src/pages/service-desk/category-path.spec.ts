import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { CategoryPath } from './category-path';
import type { ServiceDeskCategoryTO } from './records';

const node = (id: number): ServiceDeskCategoryTO => ({ id, name: `${id}` });

it('finds the category without subcategories, and loads the lower levels again after another choice', () => {
  const asked: number[] = [];
  const answers: Subject<ServiceDeskCategoryTO[]>[] = [];
  const path = TestBed.runInInjectionContext(
    () => new CategoryPath((id) => (asked.push(id), answers.push(new Subject()), answers.at(-1)!)),
  );
  const options = () => path.levels().map(({ options }) => options.map(({ id }) => id));
  answers[0].next([node(1), node(2)]);
  path.choose(0, node(1));
  // The server may return the service as its own only child. It is then offered as a category.
  answers[1].next([node(11)]);
  path.choose(1, node(11));
  answers[2].next([node(11)]);
  expect(options()).toEqual([[1, 2], [11], [11]]);
  path.choose(2, node(11));
  answers[3].next([node(11)]);
  expect(path.leaf()?.id).toBe(11);

  path.choose(0, node(2));
  expect(path.leaf()).toBeUndefined();
  path.choose(0, node(1));
  answers[4].next([node(21)]);
  expect(options()).toEqual([[1, 2]]);
  answers[5].error(new Error('down'));
  expect(path.state()).toBe('failed');
  path.ask();
  answers[6].next([node(11), node(12)]);
  expect(options()).toEqual([
    [1, 2],
    [11, 12],
  ]);
  path.choose(1, node(12));
  path.choose(0, undefined);
  answers[7].next([node(12)]);
  expect(options()).toEqual([[1, 2]]);
  expect(path.state()).toBe('loaded');
  expect(asked).toEqual([0, 1, 11, 11, 2, 1, 1, 12]);
});

it("repeats a draft's choices up to the first that no longer exists, and forgets them when the user chooses", () => {
  const catalogue: Record<number, ServiceDeskCategoryTO[]> = {
    0: [node(1), node(2)],
    1: [node(11), node(12)],
  };
  const path = TestBed.runInInjectionContext(() => new CategoryPath((id) => of(catalogue[id] ?? [node(id)])));
  const chosen = () => path.levels().map(({ chosen }) => chosen?.id);
  path.follow([1, 11, 99]);
  expect(chosen()).toEqual([1, 11, undefined]);
  path.choose(0, node(2));
  path.choose(0, node(1));
  expect(chosen()).toEqual([1, undefined]);
});
