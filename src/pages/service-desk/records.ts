import type { FileTO } from '../../records/records';

/**
 * An id in the external service desk. Some are numbers and some are texts; they must be sent back with the same type.
 */
export type ServiceDeskId = number | string;

/** A ticket as the pages use it, whichever list of the service desk it comes from. */
export interface Ticket {
  id: ServiceDeskId;
  /** The id with which the ticket's tasks are loaded. */
  taskId: ServiceDeskId;
  /** The id of the approval that the user has to give. Other tickets have none. */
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
  /** The organisation that the ticket belongs to. Only tickets that wait for the user's approval have one. */
  tenant?: string;
  /** The service level code. It decides the colour of the progress bar. */
  sla?: number;
  /** A key of `surveys`: the survey that the user gets when the ticket is closed. */
  surveyKind?: string;
  /** Whether the user has completed the survey. Undefined if the service desk doesn't tell. */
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
  /** One answer for each question of the category. Null if the user has not answered the question. */
  answers: (string | null)[];
}

/**
 * A node of the service catalogue: a group of services, a service, or a category. Categories have up to three levels.
 */
export interface ServiceDeskCategoryTO {
  id: number;
  name: string;
  /** The category's id in the external service desk. New tickets must contain it. */
  categoryId?: ServiceDeskId;
  questions?: ServiceDeskCategoryQuestionTO[];
}

export interface ServiceDeskCategoryQuestionTO {
  /** 1 marks a question that the user must answer. */
  order?: number | string;
  title: string;
  multipleChoice?: boolean;
  answers?: { text: string }[];
}
