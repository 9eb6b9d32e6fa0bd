import Type from 'typebox';
import type { KeywordTO } from '../../src/shared/records.ts';
import { type Family, page, Refusal } from '../family.ts';
import { plain } from '../seed/people.ts';

const PageQuery = Type.Object({
  start: Type.Optional(Type.Integer()),
  length: Type.Optional(Type.Integer()),
  'search[value]': Type.Optional(Type.String()),
});

export const family: Family = {
  calls: (api, { company }) => {
    const { keywords } = company;

    api.get('/keyword/list', () => keywords);

    api.get('/keyword/list/pagination', { schema: { querystring: PageQuery } }, ({ query }) => {
      const wanted = plain(query['search[value]'] ?? '');
      const found = keywords.filter(({ name }) => plain(name).includes(wanted));
      return { data: page(found, query.start, query.length) };
    });

    /** A name that exists already is not made twice. */
    api.post(
      '/keyword/',
      { schema: { body: Type.Object({ name: Type.String() }) } },
      ({ body }): KeywordTO => {
        const name = body.name.trim();
        if (!name) throw new Refusal(400, 'Informe um nome');
        const known = keywords.find((keyword) => plain(keyword.name) === plain(name));
        if (known) return known;
        const created = { id: Math.max(...keywords.map(({ id }) => id)) + 1, name };
        keywords.push(created);
        return created;
      },
    );
  },
};
