import Type from 'typebox';
import { type Feature, HttpError } from '../feature.ts';
import { ById, page, Part } from '../schemas.ts';

const List = Type.Object({
  ...Part('pageNumber', 'pagesize'),
  name: Type.Optional(Type.String()),
});

export const feature: Feature = {
  calls: (api, { company }) => {
    api.get('/company/list/wikiPod', { schema: { querystring: List } }, ({ query }) => {
      const wanted = query.name?.toLowerCase() ?? '';
      const found = company.toCompanyTOs().filter(({ name }) => name.toLowerCase().includes(wanted));
      return page(found, query);
    });

    api.get(
      '/company/list/departments/:id',
      { schema: { params: ById, querystring: List } },
      ({ params, query }) => {
        const units = company.units.filter(({ companyId }) => companyId === params.id);
        return { data: { list: page(units, query) } };
      },
    );

    api.get('/company/:id', { schema: { params: ById } }, ({ params }) => {
      const found = company.toCompanyTOs().find(({ id }) => id === params.id);
      if (!found) throw new HttpError(404, 'Empresa não encontrada');
      return found;
    });
  },

  pods: [
    {
      group: 'Pessoas',
      place: 4,
      podType: 'companyCatalog',
      podTypeForMobile: 'CompanyCatalog',
      title: 'Empresas do Grupo',
      icon: 'fa-building',
    },
  ],
};
