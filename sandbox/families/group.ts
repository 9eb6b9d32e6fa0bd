import type { UserTO, WorkGroupTO } from '../../src/shared/records.ts';
import type { Company } from '../company.ts';
import { type Family, page, Refusal } from '../family.ts';
import type { Group } from '../seed/groups.ts';
import { type Person, plain } from '../seed/people.ts';

const NAME_LENGTH = 100;
const DESCRIPTION_LENGTH = 500;

interface MemberPath {
  Params: { groupId: string; userId: string };
}

export const family: Family = {
  calls: (api, { company }) => {
    const isFree = (name: string) =>
      !company.groups.some((group) => plain(group.name) === plain(name.trim()));

    const find = (id: string): Group => {
      const group = company.group(Number(id));
      if (!group) throw new Refusal(404, 'O grupo não existe mais');
      return group;
    };

    /** The group whose members the user may change: only members do. */
    const findOwn = (id: string, user: Person): Group => {
      const group = find(id);
      if (!group.memberIds.has(user.id)) throw new Refusal(403, 'Você não faz parte do grupo');
      return group;
    };

    /** The group that users enter and quit on their own account; nobody does it for somebody else. */
    const findOpen = ({ groupId, userId }: MemberPath['Params'], user: Person): Group => {
      const group = find(groupId);
      if (group.locked) throw new Refusal(403, 'Esse grupo é fechado');
      if (Number(userId) !== user.id) throw new Refusal(403, 'Sem permissão');
      return group;
    };

    api.get<{ Querystring: { start?: string; length?: string; type?: string } }>(
      '/group/workGroup/list',
      ({ user, query }) => {
        const groups = company.groups.filter(
          ({ memberIds }) => query.type !== 'MEMBER' || memberIds.has(user.id),
        );
        return {
          data: page(groups, query.start, query.length).map((group) => {
            const record = workGroupTO(company, group, user);
            // The list keeps who belongs to a closed group to its members.
            return group.locked && !record.member ? { ...record, users: [] } : record;
          }),
        };
      },
    );

    api.get<{ Params: { id: string } }>('/group/workGroup/:id', ({ user, params }) =>
      workGroupTO(company, find(params.id), user),
    );

    api.get<{ Querystring: { name?: string } }>('/group/checkName', ({ query }) => isFree(query.name ?? ''));

    api.post<{ Body: { name?: string; description?: string; locked?: boolean; users?: UserTO[] } | null }>(
      '/group/workgroup/',
      ({ user, body }) => {
        if (!user.administrator && !user.operations.includes('MANAGER_WORKGROUP'))
          throw new Refusal(403, 'Sem permissão');
        const { name = '', description = '', locked = false, users = [] } = body ?? {};
        const memberIds = new Set(users.map(({ id }) => id).filter((id) => company.person(id)?.active));
        if (
          !name.trim() ||
          name.length > NAME_LENGTH ||
          !description.trim() ||
          description.length > DESCRIPTION_LENGTH ||
          memberIds.size === 0
        )
          throw new Refusal(400, 'Dados inválidos');
        if (!isFree(name)) throw new Refusal(409, 'Já existe um grupo com esse nome');
        const id = Math.max(0, ...company.groups.map(({ id }) => id)) + 1;
        company.groups.unshift({
          id,
          name: name.trim(),
          description,
          locked,
          creatorId: user.id,
          memberIds,
          keywords: [],
        });
        return { id };
      },
    );

    api.get<MemberPath>('/group/:groupId/isMember/:userId', ({ params }) =>
      find(params.groupId).memberIds.has(Number(params.userId)),
    );

    api.put<MemberPath>('/group/:groupId/user/:userId', ({ user, params }) => {
      const { memberIds } = findOwn(params.groupId, user);
      const person = company.person(Number(params.userId));
      if (!person?.active) throw new Refusal(404, 'Usuário desconhecido');
      memberIds.add(person.id);
      return {};
    });

    api.delete<MemberPath>('/group/:groupId/user/:userId', ({ user, params }) => {
      if (!findOwn(params.groupId, user).memberIds.delete(Number(params.userId)))
        throw new Refusal(404, 'O usuário não faz mais parte do grupo');
      return {};
    });

    api.put<MemberPath>('/group/workGroup/join/:groupId/:userId', ({ user, params }) => {
      findOpen(params, user).memberIds.add(user.id);
      return {};
    });

    api.delete<MemberPath>('/group/workGroup/leave/:groupId/:userId', ({ user, params }) => {
      findOpen(params, user).memberIds.delete(user.id);
      return {};
    });
  },

  pods: [
    {
      group: 'Social',
      place: 2,
      podType: 'workGroup',
      podTypeForMobile: 'WorkGroup',
      title: 'Grupos de Trabalho',
      icon: 'fa-users',
      favorite: true,
    },
  ],
};

function workGroupTO(company: Company, group: Group, user: Person): WorkGroupTO {
  const { id, name, description, locked, creatorId, memberIds, keywords } = group;
  const creator = company.person(creatorId);
  const members = company.people.filter(({ id, active }) => active && memberIds.has(id));
  return {
    id,
    name,
    description,
    locked,
    member: memberIds.has(user.id),
    users: members.map((person) => company.userTO(person)),
    usersSize: members.length,
    creator: creator && company.userTO(creator),
    keywordsTO: keywords,
  };
}
