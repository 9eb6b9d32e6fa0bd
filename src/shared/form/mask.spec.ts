import { expect, it } from 'vitest';
import { formatTextWithMask } from './mask';

const cpf = '***.***.***-**';
const phone = '+*** (**) * ****-****';

it.each([
  [cpf, '123', '123.'],
  [cpf, '123.4', '123.4'],
  [cpf, '12345678901', '123.456.789-01'],
  [cpf, '123.456.789-012', '123.456.789-01'],
  [cpf, '1293.456.789-01', '129.345.678-90'],
  [phone, '5', '+5'],
])('the mask %s formats the typed text "%s" as "%s"', (pattern, typed, shown) => {
  expect(formatTextWithMask(pattern, typed)).toBe(shown);
});

it.each([
  [cpf, '123', '12'],
  [cpf, '123.4', '123.4'],
  [phone, '+', ''],
])('after a deletion, the mask %s changes the text "%s" to "%s"', (pattern, left, shown) => {
  expect(formatTextWithMask(pattern, left, true)).toBe(shown);
});

it.each([
  [cpf, ' 123 456 789/09 ', '123.456.789-09'],
  ['*****-***', '95.020-320', '95020-320'],
])('the mask %s for digits formats the pasted text "%s" as "%s"', (pattern, pasted, shown) => {
  expect(formatTextWithMask(pattern, pasted, false, true)).toBe(shown);
});
