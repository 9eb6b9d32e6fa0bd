import { expect, it } from 'vitest';
import { isOlderAppVersion } from './update-prompt';

it.each([
  ['2.9', '2.10', true],
  ['2.10', '2.9', false],
  ['2.1.0', '2.1', false],
  ['2', '2.0.1', true],
])('version %s is older than version %s: %s', (installed, current, older) => {
  expect(isOlderAppVersion(installed, current)).toBe(older);
});
