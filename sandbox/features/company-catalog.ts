/*
 * Serves the list of companies, a single company and a company's units from the sandbox's company
 * data, and describes the pod for the catalog.
 */
import Type from 'typebox';
import { type Feature, HttpError } from '../feature.ts';
import { getPage, IdParams, PageQuery } from '../schemas.ts';

const ListQuery = Type.Object({
  ...PageQuery('pageNumber', 'pagesize'),
  name: Type.Optional(Type.String()),
});

export const feature: Feature = {
  calls: (api, { company }) => {
    api.get('/company/list/wikiPod', { schema: { querystring: ListQuery } }, ({ query }) => {
      const wanted = query.name?.toLowerCase() ?? '';
      // Filters before paging, so that a page holds matches only. Both sides are in lower case:
      // "NORTE" finds "Loja Norte".
      const found = company.toCompanyTOs().filter(({ name }) => name.toLowerCase().includes(wanted));
      return getPage(found, query);
    });

    api.get(
      '/company/list/departments/:id',
      { schema: { params: IdParams, querystring: ListQuery } },
      ({ params, query }) => {
        const units = company.units.filter(({ companyId }) => companyId === params.id);
        // An unknown company id leads to an empty selection here, not to a 404 as in the call
        // below.
        return { data: { list: getPage(units, query) } };
      },
    );

    api.get('/company/:id', { schema: { params: IdParams } }, ({ params }) => {
      const found = company.toCompanyTOs().find(({ id }) => id === params.id);
      if (!found) throw new HttpError(404, 'Empresa não encontrada');
      return found;
    });
  },

  pods: [
    {
      group: 'Pessoas',
      position: 4,
      podType: 'companyCatalog',
      podTypeForMobile: 'CompanyCatalog',
      title: 'Empresas do Grupo',
      icon: 'fa-building',
    },
  ],
};
