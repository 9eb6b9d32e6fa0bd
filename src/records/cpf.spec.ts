import { expect, it } from 'vitest';
import { formatCpf, validaCPF } from './cpf';

it.each([
  ['', ''],
  ['1234', '123.4'],
  ['123456789', '123.456.789'],
  ['1234567890', '123.456.789-0'],
  ['12345678909', '123.456.789-09'],
  ['123.456.789-09', '123.456.789-09'],
  ['123456789012345', '123456789012345'],
])('formatCpf formats "%s" as "%s"', (text, cpf) => {
  expect(formatCpf(text)).toBe(cpf);
});

it.each([
  ['12345678909', true],
  ['123.456.789-09', true],
  // A check digit is 0 if the remainder of its calculation is below 2.
  ['00000003700', true],
  ['12345678919', false],
  ['12345678908', false],
  ['11111111111', false],
  ['1234567890', false],
  ['123456789091', false],
])('validaCPF, called with "%s", returns %s', (text, isCpf) => {
  expect(validaCPF(text)).toBe(isCpf);
});
