import type { MentionUserTO } from '../../src/records/records.ts';
import type { Feature } from '../feature.ts';
import { SearchQuery } from '../schemas.ts';
import { toPictureName, toSearchText } from '../seed/people.ts';

export const feature: Feature = {
  calls: (api, { company }) => {
    api.get('/directory/mention', { schema: { querystring: SearchQuery } }, ({ query }): MentionUserTO[] =>
      company.people
        .filter(
          ({ active, fullName }) =>
            active && toSearchText(` ${fullName}`).includes(` ${toSearchText(query.text ?? '')}`),
        )
        .slice(0, 20)
        .map((person) => ({ name: person.name, username: person.username, image: toPictureName(person) })),
    );
  },
};
