import type { TaskStatus, TaskTO } from './records';

type TaskRole = 'assignedTo' | 'createdBy';

/** A button that changes the status of a task. The server chooses the new status. */
export interface TaskStatusChange {
  text: string;
  serverCall: 'assignChangeStatus' | 'reopen' | 'close';
}

interface WorkflowRule extends TaskStatusChange {
  fromStatus: TaskStatus;
  allowedRole: TaskRole;
}

const workflowRules: readonly WorkflowRule[] = [
  { fromStatus: 'OPEN', allowedRole: 'assignedTo', text: 'Iniciar', serverCall: 'assignChangeStatus' },
  {
    fromStatus: 'INPROGRESS',
    allowedRole: 'assignedTo',
    text: 'Finalizar',
    serverCall: 'assignChangeStatus',
  },
  { fromStatus: 'FINISHED', allowedRole: 'createdBy', text: 'Reabrir', serverCall: 'reopen' },
  { fromStatus: 'FINISHED', allowedRole: 'createdBy', text: 'Encerrar', serverCall: 'close' },
];

/** Returns the buttons that the user can press at the task's current status. */
export const listAllowedStatusChanges = (
  task: TaskTO,
  userId: number | undefined,
): readonly TaskStatusChange[] =>
  workflowRules.filter(
    (rule) =>
      task.status === rule.fromStatus && userId !== undefined && task[rule.allowedRole]?.id === userId,
  );
