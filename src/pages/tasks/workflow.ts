import type { TaskStatus, TaskTO } from './records';

type Role = 'assignedTo' | 'createdBy';

/** A button that changes the status of a task, and the server call that it sends. The server chooses the new status. */
export interface Step {
  text: string;
  call: 'assignChangeStatus' | 'reopen' | 'close';
}

interface Rule extends Step {
  from: TaskStatus;
  who: Role;
}

const workflow: readonly Rule[] = [
  { from: 'OPEN', who: 'assignedTo', text: 'Iniciar', call: 'assignChangeStatus' },
  { from: 'INPROGRESS', who: 'assignedTo', text: 'Finalizar', call: 'assignChangeStatus' },
  { from: 'FINISHED', who: 'createdBy', text: 'Reabrir', call: 'reopen' },
  { from: 'FINISHED', who: 'createdBy', text: 'Encerrar', call: 'close' },
];

/** Lists the buttons that the user can press at the task's current status. */
export const stepsOf = (task: TaskTO, userId: number | undefined): readonly Step[] =>
  workflow.filter(
    (rule) => task.status === rule.from && userId !== undefined && task[rule.who]?.id === userId,
  );
