import { expect, it } from 'vitest';
import { formatTextWithMask } from './mask';

const cpf = '***.***.***-**';
const phone = '+*** (**) * ****-****';
const postalCode = '*****-***';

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
  [cpf, '123|', '12'],
  [cpf, '123.4|', '123.4'],
  [cpf, '123|456.789-01', '124.567.890-1'],
  [postalCode, '95700|068', '95700-68'],
  [postalCode, '95700-|68', '95700-68'],
  [phone, '+|', ''],
  [phone, '+351 (91)|2 3456-7890', '+351 (92) 3 4567-890'],
])('after a deletion at "|", the mask %s changes the text "%s" to "%s"', (pattern, left, shown) => {
  expect(formatTextWithMask(pattern, left.replace('|', ''), left.indexOf('|'))).toBe(shown);
});

it.each([
  [cpf, ' 123 456 789/09 ', '123.456.789-09'],
  [postalCode, '95.020-320', '95020-320'],
])('the mask %s for digits formats the pasted text "%s" as "%s"', (pattern, pasted, shown) => {
  expect(formatTextWithMask(pattern, pasted, undefined, true)).toBe(shown);
});
