import type { StatusTable } from '../../shared/status-badge';
import type { Ticket } from './records';

interface TicketStatus {
  code: string;
  text: string;
  color: string;
  /** How many of `ticketSteps` it has behind it. */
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

/** Whether the ticket has the status of that code. */
export const isNow = (code: string, ticket?: Ticket): boolean =>
  deskStatuses.some((status) => status.code === code && status.text === ticket?.status);

export const PENDING = 'Pendente';
export const CLOSED = 'Fechado';

/** By the words with which the desk names them. */
export const ticketStatuses: StatusTable = {
  ...Object.fromEntries(deskStatuses.map((status) => [status.text, status])),
  // The app's own word for what waits for the user's approval.
  [PENDING]: { text: PENDING, color: 'primary' },
};

const slaColors: Readonly<Record<number, string>> = { 0: 'secondary', 1: 'danger', 2: 'warning' };

export interface Progress {
  /** How many steps are behind it. */
  reached: number;
  color: string;
}

/** How far a ticket is, in the colour of how well it keeps to its time; without one there is nothing to show. */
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

/** What the list is asked for: tickets of a number or of a status. */
export interface TicketFilter {
  number: string;
  code: string;
}

/**
 * Reads the search text as the name of a status, as a number, or as a code that only the desk may know.
 * `translate` tells how the user reads the names.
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
  /** Asks for a comment, with this hint. */
  comment?: string;
}

/** What the user may decide about the ticket. */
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
