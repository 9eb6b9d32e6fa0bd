import type { FileTO, UserTO } from '../../records/records';
import type { StatusTable } from '../../shared/status-badge';

/** No task has the status "OPENINPROGRESS". It is a filter for lists that returns open tasks and tasks in progress. */
export type TaskStatus = 'OPEN' | 'INPROGRESS' | 'FINISHED' | 'CLOSED' | 'OPENINPROGRESS';

export interface TaskTO {
  id: number;
  title?: string;
  /** May contain HTML. */
  description?: string;
  status?: TaskStatus;
  priority?: 'NORMAL' | 'HIGH' | 'URGENT';
  /** The priority's name, such as "Alta". The form saves this field instead of `priority`. */
  priorityString?: string;
  limitDate?: string | number;
  limitDateString?: string;
  createdOnString?: string;
  /** The user who has requested the task. */
  createdBy?: UserTO;
  /** The user who has to do the task. */
  assignedTo?: UserTO;
  /** The users who follow the task without working on it. */
  viewers?: UserTO[];
  attachments?: FileTO[];
  /** The number of comments. */
  comments?: number;
  workflow?: TaskWorkflowTO[];
}

/** An entry in the history of a task. */
export interface TaskWorkflowTO {
  status?: TaskStatus;
  assignedBy?: UserTO;
  assignedTo?: UserTO;
  createdOnString?: string;
}

export const statusesInList: StatusTable = {
  OPEN: { text: 'Aberta', color: 'warning' },
  INPROGRESS: { text: 'Em Execução', color: 'primary' },
  FINISHED: { text: 'Concluída', color: 'success' },
  CLOSED: { text: 'Encerrada', color: 'medium' },
  OPENINPROGRESS: { text: 'Em Execução', color: 'primary' },
};

export const statusesInDetail: StatusTable = {
  OPEN: { text: 'Aberta', color: 'warning' },
  INPROGRESS: { text: 'Em andamento', color: 'primary' },
  FINISHED: { text: 'Terminada', color: 'success' },
  CLOSED: { text: 'Encerrada', color: 'medium' },
};

export const priorities: StatusTable = {
  NORMAL: { text: 'Normal', color: 'medium' },
  HIGH: { text: 'Alta', color: 'primary' },
  URGENT: { text: 'Urgente', color: 'danger' },
};
