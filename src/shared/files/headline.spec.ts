import { expect, it } from 'vitest';
import { putMainPictureFirst } from './file-field';

const toPicture = (id: number, fields = {}) => ({
  id,
  name: 'default_user.jpg',
  secureS3Url: `https://files.example/${id}`,
  ...fields,
});

it.each([
  ['the list has a picture with the same id', toPicture(2), [2, 1, 3]],
  [
    'the list has a picture with the same address',
    toPicture(0, { secureS3Url: 'https://files.example/2' }),
    [0, 1, 3],
  ],
  ['the list does not contain the main picture', toPicture(9), [9, 1, 2, 3]],
])('the main picture comes first when %s', (_case, headline, ids) => {
  const pictures = putMainPictureFirst(
    [toPicture(1, { pictureHeadline: true }), toPicture(2), toPicture(3)],
    headline,
  );
  expect(pictures.map(({ id }) => id)).toEqual(ids);
  expect(pictures.filter(({ pictureHeadline }) => pictureHeadline)).toEqual([pictures[0]]);
});
