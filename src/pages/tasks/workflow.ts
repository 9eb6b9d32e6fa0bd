import type { TaskStatus, TaskTO } from './records';

type Role = 'assignedTo' | 'createdBy';

/** A step of a task, as a button and as the server's call; the server alone decides where it leads. */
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

/** The steps that the user may take next. */
export const stepsOf = (task: TaskTO, userId: number | undefined): readonly Step[] =>
  workflow.filter(
    ({ from, who }) => task.status === from && userId !== undefined && task[who]?.id === userId,
  );
