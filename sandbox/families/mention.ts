import type { MentionUserTO } from '../../src/records/records.ts';
import type { Family } from '../family.ts';
import { Search } from '../schemas.ts';
import { picture, plain } from '../seed/people.ts';

export const family: Family = {
  calls: (api, { company }) => {
    api.get('/directory/mention', { schema: { querystring: Search } }, ({ query }): MentionUserTO[] =>
      company.people
        .filter(
          ({ active, fullName }) => active && plain(` ${fullName}`).includes(` ${plain(query.text ?? '')}`),
        )
        .slice(0, 20)
        .map((person) => ({ name: person.name, username: person.username, image: picture(person) })),
    );
  },
};
