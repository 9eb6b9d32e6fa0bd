/*
 * Suggests up to 20 active people for a mention while somebody types a name, ignoring case and
 * accents.
 */
import type { MentionUserTO } from '../../src/records/records.ts';
import type { Feature } from '../feature.ts';
import { SearchQuery } from '../schemas.ts';
import { getPortraitFileName, toLowerCaseWithoutAccents } from '../seed/people.ts';

export const feature: Feature = {
  calls: (api, { company }) => {
    // The space before both texts makes the search match only at the start of a word: "ana" finds
    // "Ana Lima" and "Maria Ana" but not "Mariana". Without a text, the first 20 active people are
    // returned.
    api.get('/directory/mention', { schema: { querystring: SearchQuery } }, ({ query }): MentionUserTO[] =>
      company.people
        .filter(
          ({ active, fullName }) =>
            active &&
            toLowerCaseWithoutAccents(` ${fullName}`).includes(
              ` ${toLowerCaseWithoutAccents(query.text ?? '')}`,
            ),
        )
        .slice(0, 20)
        .map((person) => ({
          name: person.name,
          username: person.username,
          image: getPortraitFileName(person),
        })),
    );
  },
};
