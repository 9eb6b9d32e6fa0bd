import { signal } from '@angular/core';
import { expect, it } from 'vitest';
import { RowPositions } from './row-positions';

const VIEWPORT_HEIGHT = 800;

/** Creates a list of a thousand rows, whose first ten rows were drawn. Every second of them is three times as high. */
function createMeasuredRows() {
  const keys = signal(Array.from({ length: 1_000 }, (_, i) => i));
  const positions = new RowPositions(keys, () => 100);
  for (let key = 0; key < 10; key++) positions.rowHeights.set(key, key % 2 ? 300 : 100);
  positions.updatePositions();
  return { keys, positions };
}

it('RowPositions assumes that rows have the average height of the first rows until they are drawn', () => {
  const { positions } = createMeasuredRows();
  expect([...positions.rowTopPositions().slice(0, 4)]).toEqual([0, 100, 400, 500]);
  expect(positions.rowTopPositions()[1_000]).toBe(200_000);
  // A very high row further down changes the height of the list, but not the assumed height of all other rows.
  positions.rowHeights.set(500, 5_000);
  positions.updatePositions();
  expect(positions.rowTopPositions()[500]).toBe(100_000);
  expect(positions.rowTopPositions()[1_000]).toBe(204_800);
});

it('RowPositions keeps the height of a row that moves within the list', () => {
  const { keys, positions } = createMeasuredRows();
  keys.update(([first, second, ...others]) => [second, first, ...others]);
  expect([...positions.rowTopPositions().slice(0, 3)]).toEqual([0, 300, 400]);
});

it.each([
  ['at the top', 0, { start: 0, end: 10 }],
  ['in the middle', 100_000, { start: 495, end: 510 }],
  ['at the end', 200_000 - VIEWPORT_HEIGHT, { start: 991, end: 1_000 }],
  ['below the end, after rows were removed', 300_000, { start: 1_000, end: 1_000 }],
])('RowPositions finds the rows near the viewport %s', (_, top, expected) => {
  const { positions } = createMeasuredRows();
  expect(positions.findRowsToDraw({ top, height: VIEWPORT_HEIGHT })).toEqual(expected);
});

it('RowPositions finds only the visible rows until rows were drawn, so that they appear sooner', () => {
  const positions = new RowPositions(signal([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]), () => 100);
  expect(positions.findRowsToDraw({ top: 0, height: VIEWPORT_HEIGHT })).toEqual({ start: 0, end: 9 });
});
