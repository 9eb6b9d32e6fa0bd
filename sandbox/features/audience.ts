import type { TargetAudienceTO } from '../../src/records/records.ts';
import type { Feature } from '../feature.ts';
import { SearchQuery } from '../schemas.ts';
import { toLowerCaseWithoutAccents } from '../seed/people.ts';

/** The people and organisational units that a publication can be addressed to. */
export const feature: Feature = {
  calls: (api, { company }) => {
    const listEntries = (): TargetAudienceTO[] => {
      const toEntries = (type: string, stringType: string, list: readonly { id: number; name: string }[]) =>
        list.map(({ id, name }) => ({ id, type, stringType, title: name }));
      return [
        ...toEntries('COMPANY', 'Empresa', company.companies),
        ...toEntries('TEAM', 'Equipe', company.teams),
        ...toEntries('JOB_TITLE', 'Cargo', company.jobTitles),
        ...toEntries('WORK_GROUP', 'Grupo de Trabalho', company.groups),
        ...company.people
          .filter(({ active }) => active)
          .map((person) => ({
            id: person.id,
            type: 'USER',
            stringType: 'Colaborador',
            title: person.name,
            companyDepartment: company.toUserTO(person).companyDepartment,
          })),
      ];
    };

    api.get('/system/listWrapperEntities', { schema: { querystring: SearchQuery } }, ({ query }) => {
      const wanted = toLowerCaseWithoutAccents(query.text?.trim() ?? '');
      return listEntries()
        .filter(({ title }) => toLowerCaseWithoutAccents(title).includes(wanted))
        .slice(0, 50);
    });
  },
};
