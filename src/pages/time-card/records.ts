import type { FileTO, UserTO } from '../../records/records';
import type { StatusTable } from '../../shared/status-badge';

/** A month of somebody's time card. */
export interface TimeCardMonthTO {
  /** Names the month to the server. */
  date: string;
  /** Such as "Maio/2026". */
  monthYearString: string;
}

/** A day of the time card. Times are "HH:mm"; "00:00" and an empty text both stand for none. */
export interface TimeCardDayTO {
  /** Begins with day and month: "05/12 Sáb". */
  oficialDateStringMobile: string;
  clockIn1?: string | null;
  clockOut1?: string | null;
  clockIn2?: string | null;
  clockOut2?: string | null;
  extra?: string | null;
  /** Absence, lateness, and how much of them was allowed. */
  falta?: string | null;
  atraso?: string | null;
  abono?: string | null;
}

/** A request in a list. */
export interface TimeCardRequestWrapperTO {
  id: number;
  typeString: string;
  statusString: string;
  date?: string | number | null;
  requestUser?: UserTO | null;
  userName?: string;
}

type AbonoType = 'FALTA' | 'ATRASO';

/** The day that an allowance is asked for. */
export interface AbonoDay {
  type: AbonoType;
  /** "YYYY-MM-DD". */
  day: string;
  /** How late the day began, "HH:mm". */
  atraso?: string | null;
}

export interface TimeCardAbonoMotivoTO {
  id: number;
  title: string;
  requeredAttachments?: boolean;
}

/** An allowance that was asked for. */
export interface TimeCardAbonoTO {
  id: number;
  typeString?: string;
  motivo?: TimeCardAbonoMotivoTO | null;
  requestStartDate?: string | number;
  /** The time asked for. */
  hourInString?: string | null;
  statusString?: string;
  creationDate?: string | number;
  attachments?: FileTO[] | null;
  comment?: string | null;
  commentDecline?: string | null;
  requestUser?: UserTO;
}

/** A missing punch that was asked for. */
export interface BatidaAlteracaoTO {
  id: number;
  dataBatida?: string | number;
  /** "1" is the day's first entry, "2" its first exit. */
  ordemBatida?: string;
  horario?: string;
  status?: string;
  createdOn?: string | number;
  message?: string | null;
  user?: UserTO;
}

/** The punch that a new request is about. */
export interface MissingPunch {
  userId: number;
  userManagerId: number;
  /** "YYYY-MM-DD". */
  day: string;
  ordemBatida: '1' | '2';
  /** The other punch of the pair, "HH:mm". */
  other: string;
}

export interface GradeHorarioTO {
  id: number;
  horario: string;
  erpCode?: string;
}

/** The hours that somebody works, or has asked to work. */
export interface UserGradeHorarioTO {
  id: number;
  gradeHorario?: GradeHorarioTO | null;
  status?: string;
  createdOn?: string | number;
  message?: string | null;
  user?: UserTO;
}

/** What the three kinds of requests are called, and which screen shows them. */
export const requestTypes = {
  TIMECARD_ABONO: { text: 'Abono', icon: 'calendar-outline', page: 'TimeCardAbonoDetailPage' },
  ALTERAR_BATIDA: { text: 'Ajuste na Batida', icon: 'time-outline', page: 'TimeCardBatidaDetailPage' },
  GRADE_HORARIO: {
    text: 'Grade de Horário',
    icon: 'calendar-number-outline',
    page: 'TimeCardGradeHorarioDetailPage',
  },
} as const;

/** Nothing for a kind that the app does not know. */
export const typeOf = ({ typeString }: TimeCardRequestWrapperTO) =>
  Object.hasOwn(requestTypes, typeString) ? requestTypes[typeString as keyof typeof requestTypes] : undefined;

export const listStatuses: StatusTable = {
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

/** Single requests come with the status in words. */
export const detailStatuses: StatusTable = {
  Pendente: { text: 'Pendente', color: 'warning' },
  Aprovado: { text: 'Aprovado', color: 'success' },
  Recusado: { text: 'Recusado', color: 'danger' },
  Cancelado: { text: 'Cancelada', color: 'medium' },
};

/** Requests name their author in full in one field or another. */
export const requesterOf = (user?: UserTO): UserTO | undefined =>
  user && { ...user, name: user.fullName || user.name };
