import { expect, it } from 'vitest';
import { toComparableText } from './file-address';

it.each([
  [
    'a new signature in a file address makes no difference',
    { photo: 'https://a.example/x.jpg?signature=1', team: '' },
    { photo: 'https://a.example/x.jpg?signature=2' },
    true,
  ],
  [
    'another photo makes a difference',
    { photo: 'https://a.example/x.jpg?1' },
    { photo: 'https://a.example/y.jpg?1' },
    false,
  ],
  ['another text makes a difference', { text: 'Vamos? Sim!' }, { text: 'Vamos? Não!' }, false],
])('when records are compared, %s', (_, record, otherRecord, isSame) => {
  expect(toComparableText(record) === toComparableText(otherRecord)).toBe(isSame);
});
