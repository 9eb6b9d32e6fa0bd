import Type from 'typebox';
import { registerCommentCalls } from '../../comments.ts';
import { nextId } from '../../content-store.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { richText } from '../../rich-text.ts';
import { ById, Id, Maybe, page, Part } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { captions, type Task, Tasks } from './tasks.ts';

const List = Type.Object({
  ...Part('first', 'pagesize'),
  status: Type.Optional(Type.String()),
});
const Save = Type.Object({
  id: Type.Integer({ minimum: 0 }),
  title: Type.String({ minLength: 1, maxLength: 100 }),
  description: Type.String({ minLength: 1 }),
  priorityString: Type.Enum(['Normal', 'Alta', 'Urgente']),
  limitDate: Type.String(),
  assignedTo: ById,
  viewers: Type.Array(ById),
  attachedDocs: Type.Array(ById),
  workgroupId: Maybe(Id),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files } = world;
    const store = world.get(Tasks);

    const list = (role: 'fromId' | 'toId') => (user: Person, query: Type.Static<typeof List>) => {
      const wanted = query.status === 'OPENINPROGRESS' ? ['OPEN', 'INPROGRESS'] : [query.status];
      const found = store.all
        .filter((task) => task[role] === user.id && (!query.status || wanted.includes(task.status)))
        .sort((one, other) => one.limitDate - other.limitDate);
      return page(found, query).map((task) => store.taskTO(task));
    };
    api.get('/task/list', { schema: { querystring: List } }, ({ user, query }) => list('toId')(user, query));
    api.get('/task/listManager', { schema: { querystring: List } }, ({ user, query }) =>
      list('fromId')(user, query),
    );
    api.get('/task/list/byProjectAndWorkgroup/:id', { schema: { params: ById } }, ({ user, params }) => {
      company.requireMember(user, params.id);
      return store.all.filter(({ groupId }) => groupId === params.id).map((task) => store.taskTO(task));
    });

    api.get('/task/:id', { schema: { params: ById } }, ({ user, params }) =>
      store.taskTO(store.find(params.id, user)),
    );
    api.get('/task/manager/:id', { schema: { params: ById } }, ({ user, params }) =>
      store.taskTO(store.findOwn(params.id, user)),
    );

    api.post('/task/', { schema: { body: Save } }, ({ user, body }) => {
      const limitDate = Date.parse(body.limitDate);
      const people = [body.assignedTo, ...body.viewers].map(({ id }) => company.findPerson(id));
      if (Number.isNaN(limitDate) || people.some((person) => !person?.active))
        throw new HttpError(400, 'Dados inválidos');
      company.requireMember(user, body.workgroupId ?? undefined);
      const priority = (Object.keys(captions) as (keyof typeof captions)[]).find(
        (code) => captions[code] === body.priorityString,
      );
      const former = body.id ? store.findOwn(body.id, user) : undefined;
      const asked = {
        title: body.title,
        // If the user has not edited the description, the app sends its HTML back. It is stored unchanged then.
        description:
          body.description === former?.description ? former.description : richText(company, body.description),
        priority: priority ?? 'NORMAL',
        limitDate,
        toId: body.assignedTo.id,
        viewerIds: body.viewers.map(({ id }) => id),
        files: body.attachedDocs.map(
          ({ id }) => former?.files.find((file) => file.id === id) ?? files.findOwn(id, user),
        ),
      };
      if (former) {
        const task = Object.assign(former, asked);
        store.tell(task, user, 'alterou a tarefa');
        return {};
      }
      const now = Date.now();
      const task: Task = {
        ...asked,
        id: nextId(store.all),
        status: 'OPEN',
        fromId: user.id,
        createdOn: now,
        groupId: body.workgroupId ?? undefined,
        comments: [],
        steps: [{ status: 'OPEN', byId: user.id, toId: asked.toId, on: now }],
      };
      store.all.push(task);
      store.tell(task, user, 'pediu a você:');
      return {};
    });

    api.delete('/task/:id', { schema: { params: ById } }, ({ user, params }) => {
      store.remove(store.findOwn(params.id, user));
      return {};
    });

    api.put('/task/assignChangeStatus/:id', { schema: { params: ById } }, ({ user, params }) =>
      store.move(params.id, user, 'toId', { OPEN: 'INPROGRESS', INPROGRESS: 'FINISHED' }),
    );
    api.put('/task/reopen/:id', { schema: { params: ById } }, ({ user, params }) =>
      store.move(params.id, user, 'fromId', { FINISHED: 'OPEN' }),
    );
    api.put('/task/close/:id', { schema: { params: ById } }, ({ user, params }) =>
      store.move(params.id, user, 'fromId', { FINISHED: 'CLOSED' }),
    );

    const OneFile = Type.Object({ fileId: Id });
    api.put(
      '/task/addFile/:id',
      { schema: { params: ById, querystring: OneFile } },
      ({ user, params, query }) => {
        store.find(params.id, user).files.push(files.findOwn(query.fileId, user));
        return {};
      },
    );

    registerCommentCalls(api, world, 'task', store, 'MANAGER_SERVICE_CATEGORY', (task, user) =>
      store.tell(task, user, 'comentou a tarefa'),
    );
  },

  pods: [
    {
      group: 'Trabalho',
      place: 1,
      podType: 'task',
      podTypeForMobile: 'Task',
      title: 'Tarefas',
      icon: 'fa-tasks',
    },
  ],

  notices: {
    service: {
      has: (id, person, world) => world.get(Tasks).has(id, person),
      example: (person, world) => {
        const store = world.get(Tasks);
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
