import { expect, it } from 'vitest';
import { describeOtherUsersChange } from './describe-change';

const steps = Array.from({ length: 200 }, (_, i) => `<p>Passo ${i}.</p>`).join('');

it.each([
  ['added text', steps, `${steps}<p>Fim.</p>`, '…197. Passo 198. Passo 199. Fim.'],
  ['repeated words', 'Um dois', 'Um dois dois', 'Um dois dois'],
  [
    'the words around removed text',
    steps,
    steps.replace('Passo 99.', ''),
    '…Passo 97. Passo 98. Passo 100. Passo 101. Passo 102.…',
  ],
  ['table cells with spaces between them', '', '<table><tr><td>Sal</td><td>2 g</td></tr></table>', 'Sal 2 g'],
])("after another user's change, the question to the user quotes %s", (_, former, theirs, quoted) => {
  const field = document.createElement('app-rich-text-field');
  field.setAttribute('label', 'Texto');
  expect(describeOtherUsersChange(field, { former, theirs }, String)).toBe(`Texto: "${quoted}"`);
});
