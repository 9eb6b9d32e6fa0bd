import type { StatusTable } from '../../shared/status-badge';
import type { Ticket } from './records';

interface TicketStatus {
  code: string;
  text: string;
  color: string;
  /** How many of the `ticketSteps` a ticket with this status has reached. */
  reached: number;
}

export const ticketSteps = ['Em Aprovação', 'Aberto', 'Em Atendimento', 'Resolvido', 'Encerrado'] as const;

export const deskStatuses: readonly TicketStatus[] = [
  { code: 'APP', text: 'Aprovação em andamento', color: 'warning', reached: 1 },
  { code: 'OP', text: 'Aberto', color: 'primary', reached: 2 },
  { code: 'WIP', text: 'Em Atendimento', color: 'secondary', reached: 3 },
  { code: 'PNDCHG', text: 'Mudança pendente', color: 'primary', reached: 3 },
  { code: 'RPC', text: 'Recusado pelo cliente', color: 'primary', reached: 3 },
  { code: 'AEUR', text: 'Aguardando resposta Cliente', color: 'warning', reached: 3 },
  { code: 'AWTVNDR', text: 'Aguardando fornecedor', color: 'primary', reached: 3 },
  { code: 'RE', text: 'Resolvido', color: 'success', reached: 4 },
  { code: 'CNCL', text: 'Cancelado', color: 'danger', reached: 5 },
  { code: 'PRBREJ', text: 'Rejeitado', color: 'danger', reached: 5 },
  { code: 'CL', text: 'Fechado', color: 'medium', reached: 5 },
];

/** Whether the ticket has the status with this code. */
export const isNow = (code: string, ticket?: Ticket): boolean =>
  deskStatuses.some((status) => status.code === code && status.text === ticket?.status);

export const PENDING = 'Pendente';
export const CLOSED = 'Fechado';

/** The ticket statuses by the text that the service desk sends. */
export const ticketStatuses: StatusTable = {
  ...Object.fromEntries(deskStatuses.map((status) => [status.text, status])),
  // The service desk doesn't know this status. The app gives it to tickets that wait for the user's approval.
  [PENDING]: { text: PENDING, color: 'primary' },
};

const slaColors: Readonly<Record<number, string>> = { 0: 'secondary', 1: 'danger', 2: 'warning' };

export interface Progress {
  /** The number of steps reached. */
  reached: number;
  color: string;
}

/**
 * The steps that a ticket has reached, in the colour of its service level. Without a known service level, no step is
 * marked.
 */
export function ticketProgress({ status, sla }: Pick<Ticket, 'status' | 'sla'>): Progress {
  const color = sla === undefined ? '' : (slaColors[sla] ?? '');
  return { reached: color ? (deskStatuses.find(({ text }) => text === status)?.reached ?? 0) : 0, color };
}

export const taskSteps = ['Aguardar', 'Pendente', 'Aprovado', 'Rejeitado', 'Concluida'] as const;

const taskColors: Readonly<Record<string, string>> = {
  Pendente: 'warning',
  Aprovado: 'success',
  Rejeitado: 'danger',
  Concluida: 'success',
};

export function taskProgress(status: string): Progress {
  const color = taskColors[status] ?? '';
  return { reached: color ? taskSteps.findIndex((step) => step === status) + 1 : 0, color };
}

/**
 * The search parameters of the ticket list: a ticket number or a status code. The number "0" and the code "T" match all
 * tickets.
 */
export interface TicketFilter {
  number: string;
  code: string;
}

/**
 * Reads the search text as the name of a status, as a ticket number, or as a status code that only the service desk
 * knows. `translate` returns the status names in the user's language, so that they can be found too.
 */
export function ticketFilter(text: string, translate = (phrase: string) => phrase): TicketFilter {
  const typed = text.toLowerCase();
  if (!typed.trim()) return { number: '0', code: 'T' };
  const status = deskStatuses.find(({ text }) =>
    [text, translate(text)].some((name) => name.toLowerCase() === typed),
  );
  if (status) return { number: '0', code: status.code };
  return Number.isNaN(Number(typed)) ? { number: '0', code: typed } : { number: typed, code: 'T' };
}

export interface StatusAction {
  text: string;
  code: string;
  /** The placeholder of the comment field. If missing, the user is not asked for a comment. */
  comment?: string;
}

/** The status changes that the user can choose for the ticket. */
export function statusActions({ status, approvalId }: Ticket): readonly StatusAction[] {
  if (approvalId !== undefined && status === PENDING) {
    const comment = 'Digite o comentário para o usuário';
    return [
      { text: 'Aprovar', code: 'APP', comment },
      { text: 'Rejeitar', code: 'REJ', comment },
    ];
  }
  switch (status) {
    case 'Resolvido':
      return [
        { text: 'Reabrir', code: 'RPC' },
        { text: 'Solução OK', code: 'CL' },
      ];
    case 'Aguardando resposta Cliente':
      return [{ text: 'Informar ao Analista', code: 'WIP', comment: 'Digite o comentário para o analista' }];
    default:
      return [];
  }
}
