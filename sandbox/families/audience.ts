import type { TargetAudienceTO } from '../../src/records/records.ts';
import type { Family } from '../family.ts';
import { Search } from '../schemas.ts';
import { plain } from '../seed/people.ts';

/** Whom a publication can be for. */
export const family: Family = {
  calls: (api, { company }) => {
    const entries = (): TargetAudienceTO[] => {
      const kind = (type: string, stringType: string, list: readonly { id: number; name: string }[]) =>
        list.map(({ id, name }) => ({ id, type, stringType, title: name }));
      return [
        ...kind('COMPANY', 'Empresa', company.companies),
        ...kind('TEAM', 'Equipe', company.teams),
        ...kind('JOB_TITLE', 'Cargo', company.jobTitles),
        ...kind('WORK_GROUP', 'Grupo de Trabalho', company.groups),
        ...company.people
          .filter(({ active }) => active)
          .map((person) => ({
            id: person.id,
            type: 'USER',
            stringType: 'Colaborador',
            title: person.name,
            companyDepartment: company.userTO(person).companyDepartment,
          })),
      ];
    };

    api.get('/system/listWrapperEntities', { schema: { querystring: Search } }, ({ query }) => {
      const wanted = plain(query.text?.trim() ?? '');
      return entries()
        .filter(({ title }) => plain(title).includes(wanted))
        .slice(0, 50);
    });
  },
};
