import { path } from '../../services/api';
import type { StatusTable } from '../../shared/status-badge';
import type { EventTO } from './records';

interface Kind {
  /** What today's list and the others call it. */
  today?: string;
  coming?: string;
  color: string;
  /** Where its whole record is, if not among the events. */
  address?: (id: number) => string;
}

const appointment = (id: number) => path`/meeting/invitee/appointment/${id}`;

const kinds: Record<string, Kind> = {
  conference: { today: 'Sessão de Conteúdo', coming: 'Conteúdo', color: '#ac282b', address: appointment },
  appointment: {
    today: 'Reunião com Patrocinador',
    coming: 'Reunião com Patrocinador',
    color: '#3bc7c4',
    address: appointment,
  },
  sponsorTalk: {
    today: 'Conversa de Negócios',
    coming: 'Conversa de Negócios',
    color: '#b16be3',
    address: appointment,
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

/** What sets the item apart; the server may know kinds that the app does not. */
export const kindOf = ({ shortMeetingResourceType: kind }: EventTO): Kind | undefined =>
  kind && Object.hasOwn(kinds, kind) ? kinds[kind] : undefined;

export const recordAddress = (id: number, item?: EventTO): string =>
  (item && kindOf(item)?.address?.(id)) ?? path`/events/${id}`;

export const participationStatuses: StatusTable = {
  ACCEPTED: { text: 'Confirmado', color: 'success' },
  PENDING: { text: 'Pendente', color: 'warning' },
  DECLINED: { text: 'Ausente', color: 'danger' },
};
