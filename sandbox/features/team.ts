import type { TeamTO } from '../../src/records/records.ts';
import { type Feature, HttpError } from '../feature.ts';
import { IdParams } from '../schemas.ts';
import type { Team } from '../seed/people.ts';

export const feature: Feature = {
  calls: (api, { company }) => {
    const toTeamTO = ({ managerId, ...team }: Team): TeamTO => {
      const manager = company.findPerson(managerId ?? 0);
      return { ...team, manager: manager?.active ? company.toUserTO(manager) : undefined };
    };

    api.get('/team/defaultRootTeam', () => toTeamTO(company.teams[0]));
    // Sorted by name, so a team may come before the team above it.
    api.get('/team/list', () =>
      company.teams.map(toTeamTO).sort((a, b) => a.name.localeCompare(b.name, 'pt-BR')),
    );
    api.get('/team/:id/members', { schema: { params: IdParams } }, ({ params }) => {
      const found = company.teams.find(({ id }) => id === params.id);
      if (!found) throw new HttpError(404, 'Equipe não encontrada');
      return company.people
        .filter(({ active, teamId }) => active && teamId === found.id)
        .map((person) => company.toUserTO(person));
    });
  },

  pods: [
    {
      group: 'Pessoas',
      position: 3,
      podType: 'team',
      podTypeForMobile: 'Team',
      title: 'Equipes',
      icon: 'fa-sitemap',
    },
  ],
};
