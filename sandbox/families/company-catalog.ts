import { type Family, page, Refusal } from '../family.ts';

interface Paging {
  pageNumber?: string;
  pagesize?: string;
}

export const family: Family = {
  calls: (api, { company }) => {
    api.get<{ Querystring: Paging & { name?: string } }>('/company/list/wikiPod', ({ query }) => {
      const wanted = query.name?.toLowerCase() ?? '';
      const found = company.companyTOs().filter(({ name }) => name.toLowerCase().includes(wanted));
      return page(found, query.pageNumber, query.pagesize);
    });

    api.get<{ Params: { id: string }; Querystring: Paging }>(
      '/company/list/departments/:id',
      ({ params, query }) => {
        const units = company.units.filter(({ companyId }) => companyId === Number(params.id));
        return { data: { list: page(units, query.pageNumber, query.pagesize) } };
      },
    );

    api.get<{ Params: { id: string } }>('/company/:id', ({ params }) => {
      const found = company.companyTOs().find(({ id }) => id === Number(params.id));
      if (!found) throw new Refusal(404, 'Empresa não encontrada');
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
