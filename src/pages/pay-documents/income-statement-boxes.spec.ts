import { expect, it } from 'vitest';
import { formatStatementAmount } from './income-statement-boxes';

it.each([
  [0, '000,00'],
  [5.5, '005,50'],
  [1500, '1.500,00'],
  [2.675, '002,68'],
  [-12.345, '-012,35'],
  [undefined, ''],
  [null, ''],
])('the income statement displays the amount %s as "%s"', (value, text) => {
  expect(formatStatementAmount(value)).toBe(text);
});
