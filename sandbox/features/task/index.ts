import Type from 'typebox';
import { registerCommentEndpoints } from '../../comments.ts';
import { getNextId } from '../../content-store.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import { getPage, Id, IdParams, Nullable, PageQuery } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { priorityCaptions, type Task, TaskStore } from './tasks.ts';

const ListQuery = Type.Object({
  ...PageQuery('first', 'pagesize'),
  status: Type.Optional(Type.String()),
});
const SavedTaskBody = Type.Object({
  id: Type.Integer({ minimum: 0 }),
  title: Type.String({ minLength: 1, maxLength: 100 }),
  description: Type.String({ minLength: 1 }),
  priorityString: Type.Enum(['Normal', 'Alta', 'Urgente']),
  limitDate: Type.String(),
  assignedTo: IdParams,
  viewers: Type.Array(IdParams),
  attachedDocs: Type.Array(IdParams),
  workgroupId: Nullable(Id),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files } = world;
    const store = world.get(TaskStore);

    const list = (role: 'fromId' | 'toId') => (user: Person, query: Type.Static<typeof ListQuery>) => {
      const wanted = query.status === 'OPENINPROGRESS' ? ['OPEN', 'INPROGRESS'] : [query.status];
      const found = store.all
        .filter((task) => task[role] === user.id && (!query.status || wanted.includes(task.status)))
        .sort((one, other) => one.limitDate - other.limitDate);
      return getPage(found, query).map((task) => store.toTaskTO(task));
    };
    api.get('/task/list', { schema: { querystring: ListQuery } }, ({ user, query }) =>
      list('toId')(user, query),
    );
    api.get('/task/listManager', { schema: { querystring: ListQuery } }, ({ user, query }) =>
      list('fromId')(user, query),
    );
    api.get('/task/list/byProjectAndWorkgroup/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      company.requireGroupMember(user, params.id);
      return store.all.filter(({ groupId }) => groupId === params.id).map((task) => store.toTaskTO(task));
    });

    api.get('/task/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      store.toTaskTO(store.getContentVisibleTo(params.id, user)),
    );
    api.get('/task/manager/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      store.toTaskTO(store.getTaskCreatedBy(params.id, user)),
    );

    api.post('/task/', { schema: { body: SavedTaskBody } }, ({ user, body }) => {
      const limitDate = Date.parse(body.limitDate);
      const people = [body.assignedTo, ...body.viewers].map(({ id }) => company.findPerson(id));
      if (Number.isNaN(limitDate) || people.some((person) => !person?.active))
        throw new HttpError(400, 'Dados inválidos');
      company.requireGroupMember(user, body.workgroupId ?? undefined);
      const priority = (Object.keys(priorityCaptions) as (keyof typeof priorityCaptions)[]).find(
        (code) => priorityCaptions[code] === body.priorityString,
      );
      const former = body.id ? store.getTaskCreatedBy(body.id, user) : undefined;
      const asked = {
        title: body.title,
        // If the user has not edited the description, the app sends its HTML back. It is stored unchanged then.
        description:
          body.description === former?.description
            ? former.description
            : toRichText(company, body.description),
        priority: priority ?? 'NORMAL',
        limitDate,
        toId: body.assignedTo.id,
        viewerIds: body.viewers.map(({ id }) => id),
        files: body.attachedDocs.map(
          ({ id }) => former?.files.find((file) => file.id === id) ?? files.getOwnFile(id, user),
        ),
      };
      const action = former?.toId === asked.toId ? 'alterou a tarefa' : 'pediu a você:';
      const newViewerIds = asked.viewerIds.filter(
        (id) => id !== asked.toId && !former?.viewerIds.includes(id),
      );
      const now = Date.now();
      const task: Task = former
        ? Object.assign(former, asked)
        : {
            ...asked,
            id: getNextId(store.all),
            status: 'OPEN',
            fromId: user.id,
            createdOn: now,
            groupId: body.workgroupId ?? undefined,
            comments: [],
            steps: [{ status: 'OPEN', byId: user.id, toId: asked.toId, on: now }],
          };
      if (!former) store.all.push(task);
      store.notifyCreatorOrAssignee(task, user, action);
      store.notifyPeople(newViewerIds, task, user, 'adicionou você aos espectadores da tarefa');
      return {};
    });

    api.delete('/task/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      store.removeContent(store.getTaskCreatedBy(params.id, user));
      return {};
    });

    api.put('/task/assignChangeStatus/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      store.changeStatus(params.id, user, 'toId', { OPEN: 'INPROGRESS', INPROGRESS: 'FINISHED' }),
    );
    api.put('/task/reopen/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      store.changeStatus(params.id, user, 'fromId', { FINISHED: 'OPEN' }),
    );
    api.put('/task/close/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      store.changeStatus(params.id, user, 'fromId', { FINISHED: 'CLOSED' }),
    );

    const OneFile = Type.Object({ fileId: Id });
    api.put(
      '/task/addFile/:id',
      { schema: { params: IdParams, querystring: OneFile } },
      ({ user, params, query }) => {
        store.getContentVisibleTo(params.id, user).files.push(files.getOwnFile(query.fileId, user));
        return {};
      },
    );

    registerCommentEndpoints(api, world, 'task', store, 'MANAGER_SERVICE_CATEGORY', (task, user) =>
      store.notifyCreatorOrAssignee(task, user, 'comentou a tarefa'),
    );
  },

  pods: [
    {
      group: 'Trabalho',
      position: 1,
      podType: 'task',
      podTypeForMobile: 'Task',
      title: 'Tarefas',
      icon: 'fa-tasks',
      // Leaves out the tasks that the person can only view, because the page doesn't list them.
      countUnread: (person, world) =>
        world.notices.countUnreadNotices(person, 'task', (id) =>
          world
            .get(TaskStore)
            .all.some(({ id: taskId, fromId, toId }) => taskId === id && [fromId, toId].includes(person.id)),
        ),
    },
  ],

  notices: {
    service: {
      hasRecord: (id, person, world) => world.get(TaskStore).hasContentVisibleTo(id, person),
      findExample: (person, world) => {
        const store = world.get(TaskStore);
        const task = store.all.find(({ toId, status }) => toId === person.id && status === 'OPEN');
        return (
          task && {
            from: world.company.findPerson(task.fromId),
            resourceId: task.id,
            label: store.label(task, 'pediu a você:'),
          }
        );
      },
    },
  },
};
