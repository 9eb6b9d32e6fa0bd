import Type from 'typebox';
import type { TaskStatus, TaskTO, TaskWorkflowTO } from '../../../src/pages/tasks/records.ts';
import type { FileTO } from '../../../src/records/records.ts';
import { type Comment, commentCalls, newComment } from '../../comments.ts';
import { Contents, nextId } from '../../contents.ts';
import { type Family, Refusal } from '../../family.ts';
import { richText } from '../../rich-text.ts';
import { ById, Id, Maybe, page, Part } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { type SeedTask, tasks } from './seed.ts';

interface Task {
  id: number;
  title: string;
  description: string;
  status: SeedTask['status'];
  priority: NonNullable<TaskTO['priority']>;
  fromId: number;
  toId: number;
  viewerIds: number[];
  limitDate: number;
  createdOn: number;
  groupId?: number;
  files: FileTO[];
  comments: Comment[];
  steps: { status: TaskStatus; byId: number; toId: number; on: number }[];
}

const DAY = 86_400_000;
const captions = { NORMAL: 'Normal', HIGH: 'Alta', URGENT: 'Urgente' } as const;
const order = ['OPEN', 'INPROGRESS', 'FINISHED', 'CLOSED'] as const;

/** What people ask of each other. */
export class Tasks extends Contents<Task> {
  protected readonly gone = 'Esta tarefa não existe mais';
  readonly all: Task[];
  private readonly world: World;

  constructor(world: World) {
    super();
    this.world = world;
    this.all = tasks.map((task, i) => this.seed(task, i + 1));
  }

  /** Those whom a task concerns see it, in a group all its members. */
  isVisible({ fromId, toId, viewerIds, groupId }: Task, person: Person): boolean {
    return (
      [fromId, toId, ...viewerIds].includes(person.id) ||
      (groupId !== undefined && this.world.company.isMember(person, groupId))
    );
  }

  findOwn(id: number, user: Person): Task {
    const task = this.find(id, user);
    if (task.fromId !== user.id) throw new Refusal(403, 'Só quem solicitou pode alterar a tarefa');
    return task;
  }

  /** Takes a step, if it is the user's to take and the task is still where they saw it. */
  move(
    id: number,
    user: Person,
    role: 'fromId' | 'toId',
    steps: Partial<Record<TaskStatus, Task['status']>>,
  ) {
    const task = this.find(id, user);
    const next = steps[task.status];
    if (task[role] !== user.id) throw new Refusal(403, 'Sem permissão');
    if (!next) throw new Refusal(409, 'A tarefa já mudou de status');
    task.status = next;
    task.steps.push({ status: next, byId: user.id, toId: task.toId, on: Date.now() });
    this.tell(task, user, 'mudou o status da tarefa');
    return this.taskTO(task);
  }

  label = ({ title }: Task, what: string): string => `${what} <b>${richText(this.world.company, title)}</b>`;

  /** Tells the other one of the two whom the task concerns most. */
  tell(task: Task, user: Person, what: string): void {
    const { company, live } = this.world;
    const other = company.person(user.id === task.fromId ? task.toId : task.fromId);
    if (other && other !== user)
      live.notify(other, 'service', { from: user, resourceId: task.id, label: this.label(task, what) });
  }

  taskTO(task: Task): TaskTO {
    const { company } = this.world;
    const user = (id: number) => {
      const person = company.person(id);
      return person && company.userTO(person);
    };
    const text = (time: number) => new Date(time).toISOString();
    return {
      id: task.id,
      title: task.title,
      description: task.description,
      status: task.status,
      priority: task.priority,
      priorityString: captions[task.priority],
      limitDate: task.limitDate,
      limitDateString: text(task.limitDate),
      createdOnString: text(task.createdOn),
      createdBy: user(task.fromId),
      assignedTo: user(task.toId),
      viewers: company.userTOs(task.viewerIds),
      attachments: task.files,
      comments: task.comments.length,
      workflow: task.steps.map(({ status, byId, toId, on }): TaskWorkflowTO => ({
        status,
        assignedBy: user(byId),
        assignedTo: user(toId),
        createdOnString: text(on),
      })),
    };
  }

  private seed(task: SeedTask, id: number): Task {
    const createdOn = Date.now() - task.days * DAY;
    const steps = order.slice(0, order.indexOf(task.status) + 1).map((status, i) => ({
      status,
      byId: status === 'INPROGRESS' || status === 'FINISHED' ? task.to : task.from,
      toId: task.to,
      on: createdOn + (i * task.days * DAY) / 5,
    }));
    return {
      id,
      title: task.title,
      description: task.description,
      status: task.status,
      priority: task.priority ?? 'NORMAL',
      fromId: task.from,
      toId: task.to,
      viewerIds: task.viewers ?? [],
      limitDate: Date.now() + task.due * DAY,
      createdOn,
      groupId: this.world.company.groupNamed(task.group)?.id,
      files: [],
      comments: (task.comments ?? []).map(([by, text]) => newComment(by, text, createdOn + DAY / 2)),
      steps,
    };
  }
}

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

export const family: Family = {
  calls: (api, world) => {
    const { company, files } = world;
    const store = world.of(Tasks);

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
      const people = [body.assignedTo, ...body.viewers].map(({ id }) => company.person(id));
      if (Number.isNaN(limitDate) || people.some((person) => !person?.active))
        throw new Refusal(400, 'Dados inválidos');
      company.requireMember(user, body.workgroupId ?? undefined);
      const priority = (Object.keys(captions) as (keyof typeof captions)[]).find(
        (code) => captions[code] === body.priorityString,
      );
      const former = body.id ? store.findOwn(body.id, user) : undefined;
      const asked = {
        title: body.title,
        // What nobody has edited comes back as the markup that it was.
        description:
          body.description === former?.description ? former.description : richText(company, body.description),
        priority: priority ?? 'NORMAL',
        limitDate,
        toId: body.assignedTo.id,
        viewerIds: body.viewers.map(({ id }) => id),
        files: body.attachedDocs.map(
          ({ id }) => former?.files.find((file) => file.id === id) ?? files.own(id, user),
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
        store.find(params.id, user).files.push(files.own(query.fileId, user));
        return {};
      },
    );

    commentCalls(api, world, 'task', store, 'MANAGER_SERVICE_CATEGORY', (task, user) =>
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
      has: (id, person, world) => world.of(Tasks).has(id, person),
      example: (person, world) => {
        const store = world.of(Tasks);
        const task = store.all.find(({ toId, status }) => toId === person.id && status === 'OPEN');
        return (
          task && {
            from: world.company.person(task.fromId),
            resourceId: task.id,
            label: store.label(task, 'pediu a você:'),
          }
        );
      },
    },
  },
};
