import { path } from '../../services/server/api';
import type { StatusTable } from '../../shared/status-badge';
import type { EventTO } from './records';

interface AgendaItemKind {
  /** The item's label in the list of today's items. `coming` is the label in the list of later items. */
  today?: string;
  coming?: string;
  color: string;
  /**
   * Returns the API path for loading an item of this kind. Without this function, the item is loaded from `/events`.
   */
  getPath?: (id: number) => string;
}

const getAppointmentApiPath = (appointmentId: number) => path`/meeting/invitee/appointment/${appointmentId}`;

const itemKinds: Record<string, AgendaItemKind> = {
  conference: {
    today: 'Sessão de Conteúdo',
    coming: 'Conteúdo',
    color: '#ac282b',
    getPath: getAppointmentApiPath,
  },
  appointment: {
    today: 'Reunião com Patrocinador',
    coming: 'Reunião com Patrocinador',
    color: '#3bc7c4',
    getPath: getAppointmentApiPath,
  },
  sponsorTalk: {
    today: 'Conversa de Negócios',
    coming: 'Conversa de Negócios',
    color: '#b16be3',
    getPath: getAppointmentApiPath,
  },
  meetingEvent: {
    today: 'Atividade Geral',
    coming: 'Atividade Geral',
    color: '#fd8b2d',
    getPath: (id) => path`/meeting/event/${id}`,
  },
  speaker: {
    today: 'Palestrante',
    coming: 'Palestrante',
    color: '#60c',
    getPath: (id) => path`/meeting/speaker/${id}`,
  },
  meetingConferenceFavorite: {
    today: 'Favorito',
    coming: 'Favorito',
    color: '#fe4c52',
    getPath: (id) => path`/meeting/conference/favorite/${id}`,
  },
  freeAppointment: { today: 'Visitação', coming: 'Visitação', color: '#fed035' },
  meetingConnect: { today: 'Reunião one2one', coming: 'Reunião', color: '#55acee' },
  event: { color: '#69bb7b' },
};

/** Returns the labels and the colour for the item's kind, or undefined if the kind is unknown. */
export const findAgendaItemKind = ({
  shortMeetingResourceType: kind,
}: EventTO): AgendaItemKind | undefined =>
  kind && Object.hasOwn(itemKinds, kind) ? itemKinds[kind] : undefined;

export const getAgendaItemApiPath = (agendaItemId: number, item?: EventTO): string =>
  (item && findAgendaItemKind(item)?.getPath?.(agendaItemId)) ?? path`/events/${agendaItemId}`;

export const participationStatuses: StatusTable = {
  ACCEPTED: { text: 'Confirmado', color: 'success' },
  PENDING: { text: 'Pendente', color: 'warning' },
  DECLINED: { text: 'Ausente', color: 'danger' },
};
