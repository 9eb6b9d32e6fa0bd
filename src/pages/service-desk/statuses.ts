import type { StatusTable } from '../../shared/status-badge';
import type { Ticket } from './records';

interface TicketStatus {
  code: string;
  text: string;
  color: string;
  /** How many of the `ticketSteps` a ticket with this status has reached. */
  reachedSteps: number;
}

export const ticketSteps = ['Em Aprovação', 'Aberto', 'Em Atendimento', 'Resolvido', 'Encerrado'] as const;

export const serviceDeskStatuses: readonly TicketStatus[] = [
  { code: 'APP', text: 'Aprovação em andamento', color: 'warning', reachedSteps: 1 },
  { code: 'OP', text: 'Aberto', color: 'primary', reachedSteps: 2 },
  { code: 'WIP', text: 'Em Atendimento', color: 'secondary', reachedSteps: 3 },
  { code: 'PNDCHG', text: 'Mudança pendente', color: 'primary', reachedSteps: 3 },
  { code: 'RPC', text: 'Recusado pelo cliente', color: 'primary', reachedSteps: 3 },
  { code: 'AEUR', text: 'Aguardando resposta Cliente', color: 'warning', reachedSteps: 3 },
  { code: 'AWTVNDR', text: 'Aguardando fornecedor', color: 'primary', reachedSteps: 3 },
  { code: 'RE', text: 'Resolvido', color: 'success', reachedSteps: 4 },
  { code: 'CNCL', text: 'Cancelado', color: 'danger', reachedSteps: 5 },
  { code: 'PRBREJ', text: 'Rejeitado', color: 'danger', reachedSteps: 5 },
  { code: 'CL', text: 'Fechado', color: 'medium', reachedSteps: 5 },
];

export const hasTicketStatus = (code: string, ticket?: Ticket): boolean =>
  serviceDeskStatuses.some((status) => status.code === code && status.text === ticket?.status);

export const PENDING_TICKET_STATUS = 'Pendente';
export const CLOSED_TICKET_STATUS = 'Fechado';

/** The ticket statuses by the text that the service desk sends. */
export const ticketStatuses: StatusTable = {
  ...Object.fromEntries(serviceDeskStatuses.map((status) => [status.text, status])),
  // Only the app uses this status, for tickets that wait for the user's approval.
  [PENDING_TICKET_STATUS]: { text: PENDING_TICKET_STATUS, color: 'primary' },
};

const serviceLevelColors: Readonly<Record<number, string>> = { 0: 'secondary', 1: 'danger', 2: 'warning' };

export interface StepProgress {
  reachedSteps: number;
  color: string;
}

/**
 * Returns how many steps of the progress bar are coloured, and the colour of the ticket's service level. If the service
 * level is unknown, no step is coloured.
 */
export function getTicketProgress({ status, sla }: Pick<Ticket, 'status' | 'sla'>): StepProgress {
  const color = sla === undefined ? '' : (serviceLevelColors[sla] ?? '');
  return {
    reachedSteps: color ? (serviceDeskStatuses.find(({ text }) => text === status)?.reachedSteps ?? 0) : 0,
    color,
  };
}

export const taskSteps = ['Aguardar', 'Pendente', 'Aprovado', 'Rejeitado', 'Concluida'] as const;

const taskColors: Readonly<Record<string, string>> = {
  Pendente: 'warning',
  Aprovado: 'success',
  Rejeitado: 'danger',
  Concluida: 'success',
};

export function getTaskProgress(status: string): StepProgress {
  const color = taskColors[status] ?? '';
  return { reachedSteps: color ? taskSteps.findIndex((step) => step === status) + 1 : 0, color };
}

/**
 * The search parameters of the ticket list: a ticket number or a status code. The number "0" and the code "T" match all
 * tickets.
 */
export interface TicketFilter {
  ticketNumber: string;
  statusCode: string;
}

/**
 * Converts the search text to a filter. Users can search for a ticket number, a status name or a status code.
 * `translate` translates the status names to the user's language.
 */
export function convertSearchTextToTicketFilter(
  text: string,
  translate = (phrase: string) => phrase,
): TicketFilter {
  const typed = text.toLowerCase();
  if (!typed.trim()) return { ticketNumber: '0', statusCode: 'T' };
  const status = serviceDeskStatuses.find(({ text }) =>
    [text, translate(text)].some((name) => name.toLowerCase() === typed),
  );
  if (status) return { ticketNumber: '0', statusCode: status.code };
  return Number.isNaN(Number(typed))
    ? { ticketNumber: '0', statusCode: typed }
    : { ticketNumber: typed, statusCode: 'T' };
}

export interface StatusAction {
  text: string;
  newStatusCode: string;
  /** The placeholder of the comment field. If missing, the user is not asked for a comment. */
  commentPlaceholder?: string;
}

export function listPossibleStatusChanges({ status, approvalId }: Ticket): readonly StatusAction[] {
  if (approvalId !== undefined && status === PENDING_TICKET_STATUS) {
    const comment = 'Digite o comentário para o usuário';
    return [
      { text: 'Aprovar', newStatusCode: 'APP', commentPlaceholder: comment },
      { text: 'Rejeitar', newStatusCode: 'REJ', commentPlaceholder: comment },
    ];
  }
  switch (status) {
    case 'Resolvido':
      return [
        { text: 'Reabrir', newStatusCode: 'RPC' },
        { text: 'Solução OK', newStatusCode: 'CL' },
      ];
    case 'Aguardando resposta Cliente':
      return [
        {
          text: 'Informar ao Analista',
          newStatusCode: 'WIP',
          commentPlaceholder: 'Digite o comentário para o analista',
        },
      ];
    default:
      return [];
  }
}
