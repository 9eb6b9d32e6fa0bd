import { expect, it } from 'vitest';
import { isValidEmail, isValidFirstOrLastName, isValidPassword } from './account-rules';

it.each([
  [isValidPassword, 'a'.repeat(30), true],
  [isValidPassword, 'a'.repeat(31), false],
  [isValidPassword, 'minha senha 1', true],
  [isValidPassword, 'coração', false],
  [isValidPassword, '', false],
  [isValidEmail, 'ana.souza+feed@mail.example.com', true],
  [isValidEmail, '.ana@example.com', false],
  [isValidEmail, 'ana@example', false],
  [isValidEmail, 'ana@example.c', false],
  [isValidFirstOrLastName, 'João Luís', true],
  [isValidFirstOrLastName, 'Лев', true],
  [isValidFirstOrLastName, 'A', false],
  [isValidFirstOrLastName, '4na', false],
])('the rule %o, applied to the text "%s", returns %s', (rule, text, expected) => {
  expect(rule(text)).toBe(expected);
});

it('isValidEmail checks a text of 60,000 characters in less than half a second', () => {
  const start = performance.now();
  isValidEmail(`a@${'a-.'.repeat(20_000)}!`);
  isValidEmail('a'.repeat(60_000));
  expect(performance.now() - start).toBeLessThan(500);
});
