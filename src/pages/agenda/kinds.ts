import { path } from '../../services/api';
import type { StatusTable } from '../../shared/status-badge';
import type { EventTO } from './records';

interface Kind {
  /** The label in today's list. Lists of upcoming and of favourite items use `coming`. */
  today?: string;
  coming?: string;
  color: string;
  /** Returns the API path of the complete record. Kinds without it are loaded from `/events`. */
  address?: (id: number) => string;
}

const getAppointmentPath = (id: number) => path`/meeting/invitee/appointment/${id}`;

const kinds: Record<string, Kind> = {
  conference: {
    today: 'Sessão de Conteúdo',
    coming: 'Conteúdo',
    color: '#ac282b',
    address: getAppointmentPath,
  },
  appointment: {
    today: 'Reunião com Patrocinador',
    coming: 'Reunião com Patrocinador',
    color: '#3bc7c4',
    address: getAppointmentPath,
  },
  sponsorTalk: {
    today: 'Conversa de Negócios',
    coming: 'Conversa de Negócios',
    color: '#b16be3',
    address: getAppointmentPath,
  },
  meetingEvent: {
    today: 'Atividade Geral',
    coming: 'Atividade Geral',
    color: '#fd8b2d',
    address: (id) => path`/meeting/event/${id}`,
  },
  speaker: {
    today: 'Palestrante',
    coming: 'Palestrante',
    color: '#60c',
    address: (id) => path`/meeting/speaker/${id}`,
  },
  meetingConferenceFavorite: {
    today: 'Favorito',
    coming: 'Favorito',
    color: '#fe4c52',
    address: (id) => path`/meeting/conference/favorite/${id}`,
  },
  freeAppointment: { today: 'Visitação', coming: 'Visitação', color: '#fed035' },
  meetingConnect: { today: 'Reunião one2one', coming: 'Reunião', color: '#55acee' },
  event: { color: '#69bb7b' },
};

/** Returns the labels and the colour of the item's kind, or undefined for a kind that this app doesn't know. */
export const kindOf = ({ shortMeetingResourceType: kind }: EventTO): Kind | undefined =>
  kind && Object.hasOwn(kinds, kind) ? kinds[kind] : undefined;

export const recordAddress = (id: number, item?: EventTO): string =>
  (item && kindOf(item)?.address?.(id)) ?? path`/events/${id}`;

export const participationStatuses: StatusTable = {
  ACCEPTED: { text: 'Confirmado', color: 'success' },
  PENDING: { text: 'Pendente', color: 'warning' },
  DECLINED: { text: 'Ausente', color: 'danger' },
};
