import type { TaskStatus, TaskTO, TaskWorkflowTO } from '../../../src/pages/tasks/records.ts';
import type { FileTO } from '../../../src/records/records.ts';
import { DAY_MS } from '../../clock.ts';
import { type Comment, createComment } from '../../comments.ts';
import { ContentStore } from '../../content-store.ts';
import { HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { type SeedTask, tasks } from './seed.ts';

export interface Task {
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

export const priorityCaptions = { NORMAL: 'Normal', HIGH: 'Alta', URGENT: 'Urgente' } as const;
const statusOrder = ['OPEN', 'INPROGRESS', 'FINISHED', 'CLOSED'] as const;

/** Tasks that people assign to each other. */
export class TaskStore extends ContentStore<Task> {
  protected readonly notFoundMessage = 'Esta tarefa não existe mais';
  readonly all: Task[];
  private readonly world: World;

  constructor(world: World) {
    super();
    this.world = world;
    this.all = tasks.map((task, i) => this.createExampleTask(task, i + 1));
  }

  /** A task is visible to the people involved. All members of its work group can see it, too. */
  isVisibleTo({ fromId, toId, viewerIds, groupId }: Task, person: Person): boolean {
    return (
      [fromId, toId, ...viewerIds].includes(person.id) ||
      (groupId !== undefined && this.world.company.isGroupMember(person, groupId))
    );
  }

  getTaskCreatedBy(id: number, user: Person): Task {
    const task = this.getContentVisibleTo(id, user);
    if (task.fromId !== user.id) throw new HttpError(403, 'Só quem solicitou pode alterar a tarefa');
    return task;
  }

  /** Moves the task to its next status, if the user may do that and nobody else has changed the status meanwhile. */
  changeStatus(
    id: number,
    user: Person,
    role: 'fromId' | 'toId',
    steps: Partial<Record<TaskStatus, Task['status']>>,
  ) {
    const task = this.getContentVisibleTo(id, user);
    const next = steps[task.status];
    if (task[role] !== user.id) throw new HttpError(403, 'Sem permissão');
    if (!next) throw new HttpError(409, 'A tarefa já mudou de status');
    task.status = next;
    task.steps.push({ status: next, byId: user.id, toId: task.toId, on: Date.now() });
    this.world.notices.markAsRead(user, 'SERVICE', id);
    this.notifyCreatorOrAssignee(task, user, 'mudou o status da tarefa');
    return this.toTaskTO(task);
  }

  label = ({ title }: Task, what: string): string =>
    `${what} <b>${toRichText(this.world.company, title)}</b>`;

  /** Notifies the assignee of what the creator has done, or the other way round. */
  notifyCreatorOrAssignee(task: Task, user: Person, action: string): void {
    this.notifyPeople([user.id === task.fromId ? task.toId : task.fromId], task, user, action);
  }

  notifyPeople(ids: readonly number[], task: Task, from: Person, action: string): void {
    const { company, live } = this.world;
    const label = this.label(task, action);
    for (const person of company.people)
      if (person !== from && ids.includes(person.id))
        live.sendNotification(person, 'service', { from, resourceId: task.id, label });
  }

  toTaskTO(task: Task): TaskTO {
    const { company } = this.world;
    const user = (id: number) => {
      const person = company.findPerson(id);
      return person && company.toUserTO(person);
    };
    const text = (time: number) => new Date(time).toISOString();
    return {
      id: task.id,
      title: task.title,
      description: task.description,
      status: task.status,
      priority: task.priority,
      priorityString: priorityCaptions[task.priority],
      limitDate: task.limitDate,
      limitDateString: text(task.limitDate),
      createdOnString: text(task.createdOn),
      createdBy: user(task.fromId),
      assignedTo: user(task.toId),
      viewers: company.toUserTOs(task.viewerIds),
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

  private createExampleTask(task: SeedTask, id: number): Task {
    const createdOn = Date.now() - task.createdDaysAgo * DAY_MS;
    const steps = statusOrder.slice(0, statusOrder.indexOf(task.status) + 1).map((status, i) => ({
      status,
      byId: status === 'INPROGRESS' || status === 'FINISHED' ? task.to : task.from,
      toId: task.to,
      on: createdOn + (i * task.createdDaysAgo * DAY_MS) / 5,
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
      limitDate: Date.now() + task.dueInDays * DAY_MS,
      createdOn,
      groupId: this.world.company.findGroupByName(task.group)?.id,
      files: [],
      comments: (task.comments ?? []).map(([by, text]) => createComment(by, text, createdOn + DAY_MS / 2)),
      steps,
    };
  }
}
