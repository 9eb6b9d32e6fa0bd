import type { TargetAudienceTO } from '../../src/records/records.ts';
import type { Feature } from '../feature.ts';
import { Search } from '../schemas.ts';
import { toSearchText } from '../seed/people.ts';

/** The people and organisational units that a publication can be addressed to. */
export const feature: Feature = {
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
            companyDepartment: company.toUserTO(person).companyDepartment,
          })),
      ];
    };

    api.get('/system/listWrapperEntities', { schema: { querystring: Search } }, ({ query }) => {
      const wanted = toSearchText(query.text?.trim() ?? '');
      return entries()
        .filter(({ title }) => toSearchText(title).includes(wanted))
        .slice(0, 50);
    });
  },
};
