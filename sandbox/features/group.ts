import Type from 'typebox';
import type { WorkGroupTO } from '../../src/records/records.ts';
import type { Company } from '../company.ts';
import { getNextId } from '../content-store.ts';
import { type Feature, HttpError } from '../feature.ts';
import { getPage, Id, IdParams, Nullable, PageQuery } from '../schemas.ts';
import type { Group } from '../seed/groups.ts';
import { type Person, toLowerCaseWithoutAccents } from '../seed/people.ts';

const ListQuery = Type.Object({
  ...PageQuery('start', 'length'),
  type: Type.Optional(Type.String()),
});
const NewGroupSchema = Type.Object({
  name: Type.String({ maxLength: 100 }),
  description: Type.String({ maxLength: 500 }),
  locked: Nullable(Type.Boolean()),
  users: Type.Array(Type.Object({ id: Id })),
});
const Membership = Type.Object({ groupId: Id, userId: Id });
const byMember = { schema: { params: Membership } };

export const feature: Feature = {
  calls: (api, { company }) => {
    const isNameAvailable = (name: string) =>
      !company.groups.some(
        (group) => toLowerCaseWithoutAccents(group.name) === toLowerCaseWithoutAccents(name.trim()),
      );

    const getGroup = (id: number): Group => {
      const group = company.findGroup(id);
      if (!group) throw new HttpError(404, 'O grupo não existe mais');
      return group;
    };

    /** Throws an error if the user is not a member of the group, because only members may add and remove people. */
    const getOwnGroup = (id: number, user: Person): Group => {
      const group = getGroup(id);
      company.requireGroupMember(user, id);
      return group;
    };

    /**
     * Returns the group that the user wants to join or leave. Throws an error if the group is closed, or if the request
     * is about another person.
     */
    const getOpenGroup = ({ groupId, userId }: Type.Static<typeof Membership>, user: Person): Group => {
      const group = getGroup(groupId);
      if (group.locked) throw new HttpError(403, 'Esse grupo é fechado');
      if (userId !== user.id) throw new HttpError(403, 'Sem permissão');
      return group;
    };

    api.get('/group/workGroup/list', { schema: { querystring: ListQuery } }, ({ user, query }) => {
      const groups = company.groups.filter(
        ({ memberIds }) => query.type !== 'MEMBER' || memberIds.has(user.id),
      );
      return {
        data: getPage(groups, query).map((group) => {
          const record = toWorkGroupTO(company, group, user);
          // Only the members of a locked group can see its list of members.
          return group.locked && !record.member ? { ...record, users: [] } : record;
        }),
      };
    });

    api.get('/group/workGroup/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      toWorkGroupTO(company, getGroup(params.id), user),
    );

    api.get(
      '/group/checkName',
      { schema: { querystring: Type.Object({ name: Type.String() }) } },
      ({ query }) => isNameAvailable(query.name),
    );

    api.post('/group/workgroup/', { schema: { body: NewGroupSchema } }, ({ user, body }) => {
      company.requirePermission(user, 'MANAGER_WORKGROUP');
      const { name, description, locked, users } = body;
      const memberIds = new Set(users.map(({ id }) => id).filter((id) => company.findPerson(id)?.active));
      if (!name.trim() || !description.trim() || memberIds.size === 0)
        throw new HttpError(400, 'Dados inválidos');
      if (!isNameAvailable(name)) throw new HttpError(409, 'Já existe um grupo com esse nome');
      const id = getNextId(company.groups);
      company.groups.unshift({
        id,
        name: name.trim(),
        description,
        locked: locked ?? false,
        creatorId: user.id,
        memberIds,
        keywords: [],
      });
      return { id };
    });

    api.get('/group/:groupId/isMember/:userId', byMember, ({ params }) =>
      getGroup(params.groupId).memberIds.has(params.userId),
    );

    api.put('/group/:groupId/user/:userId', byMember, ({ user, params }) => {
      const { memberIds } = getOwnGroup(params.groupId, user);
      const person = company.findPerson(params.userId);
      if (!person?.active) throw new HttpError(404, 'Usuário desconhecido');
      memberIds.add(person.id);
      return {};
    });

    api.delete('/group/:groupId/user/:userId', byMember, ({ user, params }) => {
      if (!getOwnGroup(params.groupId, user).memberIds.delete(params.userId))
        throw new HttpError(404, 'O usuário não faz mais parte do grupo');
      return {};
    });

    api.put('/group/workGroup/join/:groupId/:userId', byMember, ({ user, params }) => {
      getOpenGroup(params, user).memberIds.add(user.id);
      return {};
    });

    api.delete('/group/workGroup/leave/:groupId/:userId', byMember, ({ user, params }) => {
      getOpenGroup(params, user).memberIds.delete(user.id);
      return {};
    });
  },

  pods: [
    {
      group: 'Social',
      position: 2,
      podType: 'workGroup',
      podTypeForMobile: 'WorkGroup',
      title: 'Grupos de Trabalho',
      icon: 'fa-users',
      favorite: true,
    },
  ],
};

function toWorkGroupTO(company: Company, group: Group, user: Person): WorkGroupTO {
  const { id, name, description, locked, creatorId, memberIds, keywords } = group;
  const creator = company.findPerson(creatorId);
  const members = company.people.filter(({ id, active }) => active && memberIds.has(id));
  return {
    id,
    name,
    description,
    locked,
    member: memberIds.has(user.id),
    users: members.map((person) => company.toUserTO(person)),
    usersSize: members.length,
    creator: creator && company.toUserTO(creator),
    keywordsTO: keywords,
  };
}
