import type { FileTO, UserTO } from '../../records/records';
import type { StatusTable } from '../../shared/status-badge';

/** "OPENINPROGRESS" is no state of a task: the lists ask with it for those that are not finished. */
export type TaskStatus = 'OPEN' | 'INPROGRESS' | 'FINISHED' | 'CLOSED' | 'OPENINPROGRESS';

export interface TaskTO {
  id: number;
  title?: string;
  /** May hold markup. */
  description?: string;
  status?: TaskStatus;
  priority?: 'NORMAL' | 'HIGH' | 'URGENT';
  /** The priority as the form words it. */
  priorityString?: string;
  limitDate?: string | number;
  limitDateString?: string;
  createdOnString?: string;
  /** Who asks for it. */
  createdBy?: UserTO;
  /** Who does it. */
  assignedTo?: UserTO;
  /** Who follows it. */
  viewers?: UserTO[];
  attachments?: FileTO[];
  /** How many there are. */
  comments?: number;
  workflow?: TaskWorkflowTO[];
}

/** A step that a task has taken. */
export interface TaskWorkflowTO {
  status?: TaskStatus;
  assignedBy?: UserTO;
  assignedTo?: UserTO;
  createdOnString?: string;
}

export const listStatuses: StatusTable = {
  OPEN: { text: 'Aberta', color: 'warning' },
  INPROGRESS: { text: 'Em Execução', color: 'primary' },
  FINISHED: { text: 'Concluída', color: 'success' },
  CLOSED: { text: 'Encerrada', color: 'medium' },
  OPENINPROGRESS: { text: 'Em Execução', color: 'primary' },
};

export const detailStatuses: StatusTable = {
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
