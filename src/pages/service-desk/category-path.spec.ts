import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { CategoryPath } from './category-path';
import type { ServiceDeskCategoryTO } from './records';

const createCategory = (id: number): ServiceDeskCategoryTO => ({ id, name: `${id}` });

it('CategoryPath loads the next level of the service catalogue after each choice', () => {
  const requestedIds: number[] = [];
  const responses: Subject<ServiceDeskCategoryTO[]>[] = [];
  const path = TestBed.runInInjectionContext(
    () => new CategoryPath((id) => (requestedIds.push(id), responses.push(new Subject()), responses.at(-1)!)),
  );
  const options = () => path.catalogueLevels().map(({ options }) => options.map(({ id }) => id));
  responses[0].next([createCategory(1), createCategory(2)]);
  path.chooseCategoryAtLevel(0, createCategory(1));
  // The server may return a service that contains only itself. The user can then choose the service as a category.
  responses[1].next([createCategory(11)]);
  path.chooseCategoryAtLevel(1, createCategory(11));
  responses[2].next([createCategory(11)]);
  expect(options()).toEqual([[1, 2], [11], [11]]);
  path.chooseCategoryAtLevel(2, createCategory(11));
  responses[3].next([createCategory(11)]);
  expect(path.ticketCategory()?.id).toBe(11);

  path.chooseCategoryAtLevel(0, createCategory(2));
  expect(path.ticketCategory()).toBeUndefined();
  path.chooseCategoryAtLevel(0, createCategory(1));
  responses[4].next([createCategory(21)]);
  expect(options()).toEqual([[1, 2]]);
  responses[5].error(new Error('down'));
  expect(path.categoryLoadingState()).toBe('failed');
  path.loadNextCatalogueLevel();
  responses[6].next([createCategory(11), createCategory(12)]);
  expect(options()).toEqual([
    [1, 2],
    [11, 12],
  ]);
  path.chooseCategoryAtLevel(1, createCategory(12));
  path.chooseCategoryAtLevel(0, undefined);
  responses[7].next([createCategory(12)]);
  expect(options()).toEqual([[1, 2]]);
  expect(path.categoryLoadingState()).toBe('loaded');
  expect(requestedIds).toEqual([0, 1, 11, 11, 2, 1, 1, 12]);
});

it('CategoryPath restores the selected categories of a draft, except for deleted ones', () => {
  const catalogue: Record<number, ServiceDeskCategoryTO[]> = {
    0: [createCategory(1), createCategory(2)],
    1: [createCategory(11), createCategory(12)],
  };
  const path = TestBed.runInInjectionContext(
    () => new CategoryPath((id) => of(catalogue[id] ?? [createCategory(id)])),
  );
  const chosen = () => path.catalogueLevels().map(({ chosenOption }) => chosenOption?.id);
  path.restoreChosenCategories([1, 11, 99]);
  expect(chosen()).toEqual([1, 11, undefined]);
  path.chooseCategoryAtLevel(0, createCategory(2));
  path.chooseCategoryAtLevel(0, createCategory(1));
  expect(chosen()).toEqual([1, undefined]);
});
