import type { FileTO, UserTO } from '../../records/records';
import type { StatusTable } from '../../shared/status-badge';

export interface TimeCardMonthTO {
  /** Identifies the month in server calls. */
  date: string;
  /** The month and year, such as "Maio/2026". */
  monthYearString: string;
}

/** A day of the time card. Times have the format "HH:mm". If there is no time, the text is "00:00" or empty. */
export interface TimeCardDayTO {
  /** The day and month, followed by the weekday: "05/12 Sáb". */
  oficialDateStringMobile: string;
  clockIn1?: string | null;
  clockOut1?: string | null;
  clockIn2?: string | null;
  clockOut2?: string | null;
  extra?: string | null;
  /**
   * Missing hours because of an absence (`falta`) or lateness (`atraso`), and the part of these hours that the manager
   * has excused (`abono`).
   */
  falta?: string | null;
  atraso?: string | null;
  abono?: string | null;
}

/** A request about the time card, as the server lists it. */
export interface TimeCardRequestWrapperTO {
  id: number;
  typeString: string;
  statusString: string;
  date?: string | number | null;
  requestUser?: UserTO | null;
  userName?: string;
}

type AbonoType = 'FALTA' | 'ATRASO';

/** The day with missing hours that the user asks the manager to excuse. */
export interface AbonoDay {
  type: AbonoType;
  /** In the format "YYYY-MM-DD". */
  day: string;
  /** How late the user was, in the format "HH:mm". */
  atraso?: string | null;
}

export interface TimeCardAbonoMotivoTO {
  id: number;
  title: string;
  requeredAttachments?: boolean;
}

/** A request in which an employee asks the manager to excuse missing hours. */
export interface TimeCardAbonoTO {
  id: number;
  typeString?: string;
  motivo?: TimeCardAbonoMotivoTO | null;
  requestStartDate?: string | number;
  /** How much time the manager is asked to excuse. */
  hourInString?: string | null;
  statusString?: string;
  creationDate?: string | number;
  attachments?: FileTO[] | null;
  comment?: string | null;
  commentDecline?: string | null;
  requestUser?: UserTO;
}

/** A request to add a missing punch to the time card. */
export interface BatidaAlteracaoTO {
  id: number;
  dataBatida?: string | number;
  /** "1" for the day's first entry, "2" for its first exit. */
  ordemBatida?: string;
  horario?: string;
  status?: string;
  createdOn?: string | number;
  message?: string | null;
  user?: UserTO;
}

/** The missing punch for which the user opens the request form. */
export interface MissingPunch {
  userId: number;
  userManagerId: number;
  /** In the format "YYYY-MM-DD". */
  day: string;
  ordemBatida: '1' | '2';
  /**
   * The time of the day's first exit if the first entry is missing, or of the first entry if the first exit is missing.
   * In the format "HH:mm".
   */
  otherPunchTime: string;
}

export interface GradeHorarioTO {
  id: number;
  horario: string;
  erpCode?: string;
}

/** A user's working hours, or a request for different working hours. */
export interface UserGradeHorarioTO {
  id: number;
  gradeHorario?: GradeHorarioTO | null;
  status?: string;
  createdOn?: string | number;
  message?: string | null;
  user?: UserTO;
}

/** The keys are the codes that the server sends in `typeString`. */
export const requestTypes = {
  TIMECARD_ABONO: { text: 'Abono', icon: 'calendar-outline', page: 'TimeCardAbonoDetailPage' },
  ALTERAR_BATIDA: { text: 'Ajuste na Batida', icon: 'time-outline', page: 'TimeCardBatidaDetailPage' },
  GRADE_HORARIO: {
    text: 'Grade de Horário',
    icon: 'calendar-number-outline',
    page: 'TimeCardGradeHorarioDetailPage',
  },
} as const;

/** Returns undefined if the app doesn't know this type of request. */
export const findRequestType = ({ typeString }: TimeCardRequestWrapperTO) =>
  Object.hasOwn(requestTypes, typeString) ? requestTypes[typeString as keyof typeof requestTypes] : undefined;

export const statusesByCode: StatusTable = {
  PENDING: { text: 'Pendente', color: 'warning' },
  ACCEPTED: { text: 'Aprovada', color: 'success' },
  DECLINED: { text: 'Reprovada', color: 'danger' },
  CANCELLED: { text: 'Cancelada', color: 'medium' },
};

export const statusFilters = [
  { text: 'Todos', value: '' },
  { text: 'Aprovadas', value: 'ACCEPTED' },
  { text: 'Pendentes', value: 'PENDING' },
  { text: 'Recusadas', value: 'DECLINED' },
];

/** The server sends the status of a single request as a text. In lists, it sends a code from `statusesByCode`. */
export const statusesByText: StatusTable = {
  Pendente: { text: 'Pendente', color: 'warning' },
  Aprovado: { text: 'Aprovado', color: 'success' },
  Recusado: { text: 'Recusado', color: 'danger' },
  Cancelado: { text: 'Cancelada', color: 'medium' },
};

/** Returns the user with the full name in `name`, because some records contain the full name only in `fullName`. */
export const toUserWithFullName = (user?: UserTO): UserTO | undefined =>
  user && { ...user, name: user.fullName || user.name };
