import { expect, it } from 'vitest';
import { merge } from './merge';

const [ana, rui, gil] = [1, 2, 3].map((id) => ({ id, photo: 'old' }));
const renewed = { ...ana, photo: 'new' };

it.each([
  ['a change of mine stays', 'a', 'b', 'a', 'b'],
  ['a change of theirs joins it', 'a', 'a', 'b', 'b'],
  ['the same change is none too many', 'a', 'b', 'b', 'b'],
  ['what they have added joins my list', [ana], [ana, rui], [ana, gil], [ana, rui, gil]],
  ['what I have taken away stays away', [ana, rui], [rui], [ana, rui, gil], [rui, gil]],
  ['a record with a new address is no change', [ana], [], [renewed], []],
])('%s', (_, former, mine, theirs, value) => {
  const merged = merge<{ field: unknown }>({ field: former }, { field: mine }, { field: theirs });
  expect(merged).toEqual({ value: { field: value }, conflicts: [] });
});

it.each([
  ['a', 'b', 'c'],
  ['a', '', 'c'],
  [[ana], [rui], [gil]],
])('%j, changed to %j and to %j, is a conflict', (former, mine, theirs) => {
  const merged = merge<{ field: unknown }>({ field: former }, { field: mine }, { field: theirs });
  expect(merged).toEqual({ value: { field: mine }, conflicts: ['field'] });
});

it('what the rest was written in view of changes only with my consent', () => {
  const [former, mine, theirs] = [
    { text: 'a', audience: [ana] },
    { text: 'b', audience: [ana] },
    { text: 'a', audience: null },
  ];
  expect(merge<object>(former, mine, theirs, ['audience'])).toEqual({ value: mine, conflicts: ['audience'] });
});
