import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import { mergeChangesOfTwoUsers, mergeDraft } from './merge-changes';

const [ana, rui, gil] = [1, 2, 3].map((id) => ({ id, photo: 'old' }));
const renewed = { ...ana, photo: 'new' };

it.each([
  ['keeps my change', 'a', 'b', 'a', 'b'],
  ["keeps another user's change", 'a', 'a', 'b', 'b'],
  ['accepts the same change by both users', 'a', 'b', 'b', 'b'],
  ['adds the entries of another user to my list', [ana], [ana, rui], [ana, gil], [ana, rui, gil]],
  ['does not restore an entry that I have removed', [ana, rui], [rui], [ana, rui, gil], [rui, gil]],
  ['treats a record with a new photo address as unchanged', [ana], [], [renewed], []],
])('merging %s', (_, former, mine, theirs, value) => {
  const merged = mergeChangesOfTwoUsers<{ field: unknown }>(
    { field: former },
    { field: mine },
    { field: theirs },
  );
  expect(merged).toEqual({ value: { field: value }, conflicts: [] });
});

it.each([
  ['a', 'b', 'c'],
  ['a', '', 'c'],
  [[ana], [rui], [gil]],
])(
  'merging reports a conflict when I change %j to %j and another user changes it to %j',
  (former, mine, theirs) => {
    const merged = mergeChangesOfTwoUsers<{ field: unknown }>(
      { field: former },
      { field: mine },
      { field: theirs },
    );
    expect(merged).toEqual({ value: { field: mine }, conflicts: ['field'] });
  },
);

it("merging reports no conflict if only the signature in a picture's web address has changed", () => {
  const toText = (word: string, signature: number) => ({
    text: `<p>${word}<img src="https://files.example.com/a.jpg?signature=${signature}"></p>`,
  });
  const merged = mergeChangesOfTwoUsers(toText('a', 1), toText('b', 1), toText('a', 2));
  expect(merged).toEqual({ value: toText('b', 1), conflicts: [] });
});

it('merging reports a conflict if another user changes the audience of a text that I have edited', () => {
  const [former, mine, theirs] = [
    { text: 'a', audience: [ana] },
    { text: 'b', audience: [ana] },
    { text: 'a', audience: null },
  ];
  expect(mergeChangesOfTwoUsers<object>(former, mine, theirs, ['audience'])).toEqual({
    value: mine,
    conflicts: ['audience'],
  });
});

it.each([
  ['moves to the new default day if the user has only added an hour', '2030-01-05T18:30', '2030-01-06T18:30'],
  ['stays if the user has chosen another day', '2030-01-07T18:30', '2030-01-07T18:30'],
])('a date in a draft %s', (_, chosen, restored) => {
  const [former, mine, loaded] = ['2030-01-05', dayjs(chosen).format(), '2030-01-06'].map((start) => ({
    start,
  }));
  const { value } = mergeDraft({ former, value: mine }, loaded);
  expect(value).toEqual({ start: dayjs(restored).format() });
});
