import type { FileTO } from '../../records/records';

/** The outside desk tells its tickets apart by numbers or texts, and wants them back as they came. */
export type DeskId = number | string;

/** A ticket as the screens know it, whichever list it comes from. */
export interface Ticket {
  id: DeskId;
  /** Names it where its tasks are asked for. */
  taskId: DeskId;
  /** Names what the user is asked to approve; others have none. */
  approvalId?: DeskId;
  number: string;
  /** The last level of its category. */
  title: string;
  /** All levels: "Infra > Rede > Wi-Fi". */
  category: string;
  description?: string;
  /** A name of `ticketStatuses`. */
  status: string;
  /** Dates are ready-made texts. */
  openedOn?: string;
  closedOn?: string;
  creator?: string;
  affected?: string;
  /** The organisation that an approval belongs to. */
  tenant?: string;
  /** How well it keeps to its time. */
  sla?: number;
  /** Which survey fits it. */
  surveyKind?: string;
  /** Nothing where the desk does not say. */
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

/** A file that the app has stored and that a ticket shall get. */
export interface NewTicketFile {
  name: string;
  address: string;
  description: string;
}

export interface NewTicket {
  /** The company's code of the person it is for. */
  affectedCode: string;
  categoryId: DeskId;
  description: string;
  /** One for each question of the category; null where there is none. */
  answers: (string | null)[];
}

/** A node of the catalogue: a group of services, a service, or a category of up to three levels. */
export interface ServiceDeskCategoryTO {
  id: number;
  name: string;
  /** The outside desk's own id. */
  categoryId?: DeskId;
  questions?: ServiceDeskCategoryQuestionTO[];
}

export interface ServiceDeskCategoryQuestionTO {
  /** 1 marks a question that has to be answered. */
  order?: number | string;
  title: string;
  multipleChoice?: boolean;
  answers?: { text: string }[];
}
