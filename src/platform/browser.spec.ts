import { expect, it } from 'vitest';
import { completeTypedWebAddress } from './browser';

it.each([
  ['https://a.example/b', 'https://a.example/b'],
  [' www.a.example/b?c=1 ', 'http://www.a.example/b?c=1'],
  ['ponto:8080/entrada', 'http://ponto:8080/entrada'],
  ['javascript:alert(1)', undefined],
  ['mailto:rh@a.example', undefined],
  ['/noticia/3', undefined],
  ['ver no mural', undefined],
  [undefined, undefined],
])('the typed text "%s" leads to the address %s', (typed, address) => {
  expect(completeTypedWebAddress(typed)).toBe(address);
});
