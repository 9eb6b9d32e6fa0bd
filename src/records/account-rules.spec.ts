import { expect, it } from 'vitest';
import { isEmail, isName, isPassword } from './account-rules';

it.each([
  [isPassword, 'a'.repeat(30), true],
  [isPassword, 'a'.repeat(31), false],
  [isPassword, 'minha senha 1', true],
  [isPassword, 'coração', false],
  [isPassword, '', false],
  [isEmail, 'ana.souza+feed@mail.example.com', true],
  [isEmail, '.ana@example.com', false],
  [isEmail, 'ana@example', false],
  [isEmail, 'ana@example.c', false],
  [isName, 'João Luís', true],
  [isName, 'Лев', true],
  [isName, 'A', false],
  [isName, '4na', false],
])('%o accepts "%s": %s', (rule, text, expected) => {
  expect(rule(text)).toBe(expected);
});

it('checks an e-mail address of 60,000 characters in less than half a second', () => {
  const start = performance.now();
  isEmail(`a@${'a-.'.repeat(20_000)}!`);
  isEmail('a'.repeat(60_000));
  expect(performance.now() - start).toBeLessThan(500);
});
