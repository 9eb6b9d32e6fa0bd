import Type from 'typebox';
import type { JobTitleTO } from '../../src/records/records.ts';
import { getNextId } from '../content-store.ts';
import { type Feature, HttpError } from '../feature.ts';
import { Id } from '../schemas.ts';
import { toLowerCaseWithoutAccents } from '../seed/people.ts';

const TextQuery = Type.Object({ text: Type.String() });
const NameQuery = Type.Object({ name: Type.String() });

/** The server calls that search companies, units, departments and job titles. */
export const feature: Feature = {
  calls: (api, { company }) => {
    const search = <Row>(rows: readonly Row[], text: string, name: (row: Row) => string): Row[] =>
      rows.filter((row) =>
        toLowerCaseWithoutAccents(name(row)).includes(toLowerCaseWithoutAccents(text.trim())),
      );

    /**
     * Returns the company or job title with this name, or creates it. Only works in community mode, in which people
     * sign up by themselves instead of being registered by HR.
     */
    const findOrCreate = <Row extends { id: number; name: string }>(rows: Row[], text: string): Row => {
      if (!company.configuration.community) throw new HttpError(403, 'Você não pode criar cadastros');
      const name = text.trim();
      if (!name) throw new HttpError(400, 'Informe um nome');
      const known = rows.find(
        (row) => toLowerCaseWithoutAccents(row.name) === toLowerCaseWithoutAccents(name),
      );
      if (known) return known;
      const created = { id: getNextId(rows), name } as Row;
      rows.push(created);
      return created;
    };

    api.get('/company/search/all', { schema: { querystring: TextQuery } }, ({ query }) =>
      // The description has several paragraphs, but a search result has room for one line.
      search(company.companies, query.text, ({ name }) => name).map(({ id, name, description = '' }) => ({
        id,
        name,
        description: description.replace(/<\/p>.*|<[^>]*>/gs, ''),
      })),
    );
    api.post('/company/insertByName', { schema: { querystring: NameQuery } }, ({ query }) =>
      findOrCreate(company.companies, query.name),
    );

    api.get(
      '/company/list/departments/:companyId/search',
      { schema: { params: Type.Object({ companyId: Id }), querystring: TextQuery } },
      ({ params, query }) =>
        search(
          company.units.filter(({ companyId }) => companyId === params.companyId),
          query.text,
          ({ departmentName }) => departmentName,
        ),
    );

    api.get(
      '/department/:unitId/search/all',
      { schema: { params: Type.Object({ unitId: Id }), querystring: TextQuery } },
      ({ params, query }) => {
        if (!company.units.some(({ id }) => id === params.unitId))
          throw new HttpError(404, 'Unidade não encontrada');
        return search(company.departments, query.text, ({ name }) => name);
      },
    );

    api.get('/jobTitle/search/all', { schema: { querystring: TextQuery } }, ({ query }) =>
      search(company.jobTitles, query.text, ({ name }) => name),
    );
    api.post('/jobTitle/insertByName', { schema: { querystring: NameQuery } }, ({ query }): JobTitleTO =>
      findOrCreate(company.jobTitles, query.name),
    );
  },
};
