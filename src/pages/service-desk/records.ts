import type { FileTO } from '../../records/records';

/** An id in the external service desk: a number or a text. The app must send an id back with the same type. */
export type ServiceDeskId = number | string;

/** A ticket of the service desk, in the format that all pages use. */
export interface Ticket {
  id: ServiceDeskId;
  /** The id with which the ticket's tasks are loaded. */
  taskId: ServiceDeskId;
  /**
   * The id under which the user approves or rejects the ticket. Undefined for tickets that need no approval by the
   * user.
   */
  approvalId?: ServiceDeskId;
  number: string;
  /** The last level of the category, such as "Wi-Fi". */
  title: string;
  /** All levels of the category, such as "Infra > Rede > Wi-Fi". */
  category: string;
  description?: string;
  /** A key of `ticketStatuses`. */
  status: string;
  /** The service desk sends dates as texts that are ready to display. */
  openedOn?: string;
  closedOn?: string;
  creator?: string;
  affected?: string;
  /** The organisation that the ticket belongs to. Only known for tickets that wait for the user's approval. */
  tenant?: string;
  /** The service level code. It decides the colour of the progress bar. */
  sla?: number;
  /** A key of `surveysByKind`: decides which satisfaction survey the user gets for the closed ticket. */
  surveyKind?: string;
  /** True if the user has completed the satisfaction survey. Undefined if unknown. */
  isRated?: boolean;
}

export interface TicketTask {
  name: string;
  status: string;
}

export interface TicketQuestion {
  question: string;
  answer?: string;
}

export interface TicketComment {
  author: string;
  text: string;
  date: string;
}

export interface TicketFile {
  description: string;
  file: FileTO;
}

/** An uploaded file that is to be attached to a ticket. */
export interface NewTicketFile {
  name: string;
  address: string;
  description: string;
}

export interface NewTicket {
  /** The service desk code of the person for whom the ticket is opened. */
  affectedUserCode: string;
  categoryId: ServiceDeskId;
  description: string;
  /** One answer for each question of the category. Null for questions that the user has not answered. */
  answers: (string | null)[];
}

/**
 * A node of the service catalogue: a group of services, a service, or a category. Categories have up to three levels.
 */
export interface ServiceDeskCategoryTO {
  id: number;
  name: string;
  /** The category's id in the external service desk. New tickets must contain this id. */
  categoryId?: ServiceDeskId;
  questions?: ServiceDeskCategoryQuestionTO[];
}

export interface ServiceDeskCategoryQuestionTO {
  /** The service desk uses this field to mark required questions: they have the value 1. */
  order?: number | string;
  title: string;
  multipleChoice?: boolean;
  answers?: { text: string }[];
}
