import { expect, it } from 'vitest';
import { withHeadline } from './file-field';

const at = (id: number, fields = {}) => ({
  id,
  name: 'default_user.jpg',
  secureS3Url: `https://files.example/${id}`,
  ...fields,
});

it.each([
  ['is among them', at(2), [2, 1, 3]],
  ['is known by its address alone', at(0, { secureS3Url: 'https://files.example/2' }), [0, 1, 3]],
  ['is kept apart', at(9), [9, 1, 2, 3]],
])('the headline picture stands first and is marked alone, also where it %s', (_case, headline, ids) => {
  const pictures = withHeadline([at(1, { pictureHeadline: true }), at(2), at(3)], headline);
  expect(pictures.map(({ id }) => id)).toEqual(ids);
  expect(pictures.filter(({ pictureHeadline }) => pictureHeadline)).toEqual([pictures[0]]);
});
