import { expect, it } from 'vitest';
import { putHeadlineFirst } from './file-field';

const toPicture = (id: number, fields = {}) => ({
  id,
  name: 'default_user.jpg',
  secureS3Url: `https://files.example/${id}`,
  ...fields,
});

it.each([
  ['the list has a picture with its id', toPicture(2), [2, 1, 3]],
  [
    'the list has a picture with its address, but the headline has no id',
    toPicture(0, { secureS3Url: 'https://files.example/2' }),
    [0, 1, 3],
  ],
  ['the list does not contain it', toPicture(9), [9, 1, 2, 3]],
])('the headline picture comes first and only it is marked when %s', (_case, headline, ids) => {
  const pictures = putHeadlineFirst(
    [toPicture(1, { pictureHeadline: true }), toPicture(2), toPicture(3)],
    headline,
  );
  expect(pictures.map(({ id }) => id)).toEqual(ids);
  expect(pictures.filter(({ pictureHeadline }) => pictureHeadline)).toEqual([pictures[0]]);
});
