import { serviceDeskStatuses } from '../../../src/pages/service-desk/statuses.ts';
import { getNextId } from '../../content-store.ts';
import { HttpError } from '../../feature.ts';
import { demoUsers, type Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import type { Category } from './catalogue.ts';
import { createExampleTickets, SERVICE_DESK_ANALYST_NAME } from './seed.ts';

interface DeskFile {
  descricao: string;
  nome?: string;
  url: string;
  tipo: string;
  pasta?: string;
  nomeZipado?: string;
}

export interface DeskTicket {
  id: number;
  /** A status code of the service desk, such as "OP". */
  status: string;
  creatorId: number;
  affectedId: number;
  approverId?: number;
  openedOn: number;
  closedOn?: number;
  /** The name of the ticket's category after the names of the categories above it, joined with ".". */
  category: string;
  description: string;
  /** Whether the ticket is late: 0 means in time, 2 nearly late, 1 late. */
  sla: number;
  /** The kind of survey that the user can fill in once the ticket is closed. */
  surveyKind: string;
  isRated: boolean;
  tasks: { tarefa: string; status: string }[];
  questions: { pergunta: string; resposta: string }[];
  comments: { author: string; text: string; on: number }[];
  files: DeskFile[];
  /**
   * The time from which `TICKET_IN_PROGRESS_AFTER_MS` and `TICKET_SOLVED_AFTER_MS` count. Missing if nobody works on
   * the ticket.
   */
  workedOnSince?: number;
}

/**
 * The sandbox has no service desk staff. Instead, a new ticket is in progress after the first of these times, and
 * solved after the second.
 */
const TICKET_IN_PROGRESS_AFTER_MS = 20_000;
const TICKET_SOLVED_AFTER_MS = 60_000;

/** Replaces the external system in which the company keeps its tickets. */
export class TicketStore {
  private readonly world: World;
  private readonly tickets: DeskTicket[];

  constructor(world: World) {
    this.world = world;
    this.tickets = createExampleTickets(world.company);
  }

  /** The newest ticket comes first. */
  listTicketsOf(person: Person): DeskTicket[] {
    return this.listTicketsWithCurrentStatus().filter(
      ({ creatorId, affectedId }) => creatorId === person.id || affectedId === person.id,
    );
  }

  listTicketsToApprove(person: Person): DeskTicket[] {
    return this.listTicketsWithCurrentStatus().filter(
      ({ status, approverId }) => status === 'APP' && approverId === person.id,
    );
  }

  /** Only the creator, the affected person and the approver can see a ticket. */
  getTicket(id: number, reader: Person): DeskTicket {
    const ticket = this.listTicketsWithCurrentStatus().find((ticket) => ticket.id === id);
    if (!ticket || ![ticket.creatorId, ticket.affectedId, ticket.approverId].includes(reader.id))
      throw new HttpError(404, 'Chamado não encontrado');
    return ticket;
  }

  open(
    category: Category,
    people: { creator: Person; affected: Person },
    description: string,
    answers: readonly (string | null)[],
  ): DeskTicket {
    const { creator, affected } = people;
    const { company } = this.world;
    const approver = company.getPersonByUsername(
      creator.username === demoUsers.manager ? demoUsers.administrator : demoUsers.manager,
    );
    const ticket: DeskTicket = {
      id: getNextId(this.tickets),
      status: category.needsApproval ? 'APP' : 'OP',
      creatorId: creator.id,
      affectedId: affected.id,
      approverId: category.needsApproval ? approver.id : undefined,
      openedOn: Date.now(),
      category: category.path,
      description,
      sla: 0,
      surveyKind: category.surveyKind,
      isRated: false,
      tasks: [
        ...(category.needsApproval ? [{ tarefa: 'Aprovação do gestor', status: 'Pendente' }] : []),
        { tarefa: 'Atendimento', status: category.needsApproval ? 'Aguardar' : 'Pendente' },
      ],
      questions: (category.questions ?? []).map(({ title }, i) => ({
        pergunta: title,
        resposta: answers[i] ?? '',
      })),
      comments: [],
      files: [],
      workedOnSince: category.needsApproval ? undefined : Date.now(),
    };
    this.tickets.unshift(ticket);
    return ticket;
  }

  approveOrRejectTicket(ticket: DeskTicket, person: Person, isApproved: boolean, comment: string): void {
    if (ticket.approverId !== person.id) throw new HttpError(403, 'Sem permissão');
    if (ticket.status !== 'APP') throw new HttpError(409, 'O chamado não espera mais por aprovação');
    ticket.status = isApproved ? 'OP' : 'PRBREJ';
    ticket.tasks = [
      { tarefa: 'Aprovação do gestor', status: isApproved ? 'Aprovado' : 'Rejeitado' },
      ...(isApproved ? [{ tarefa: 'Atendimento', status: 'Pendente' }] : []),
    ];
    if (isApproved) ticket.workedOnSince = Date.now();
    else ticket.closedOn = Date.now();
    this.addCommentToTicket(ticket, person, comment);
  }

  changeTicketStatus(ticket: DeskTicket, person: Person, code: string, comment: string): void {
    TicketStore.requireCreatorOrAffectedPerson(ticket, person);
    const isPossible = ticket.status === 'RE' ? ['RPC', 'CL'] : ticket.status === 'AEUR' ? ['WIP'] : [];
    if (!isPossible.includes(code)) throw new HttpError(409, 'O chamado mudou de status');
    ticket.status = code;
    if (code === 'CL') ticket.closedOn = Date.now();
    else ticket.workedOnSince = Date.now();
    this.addCommentToTicket(ticket, person, comment);
  }

  markTicketAsRated(ticket: DeskTicket, person: Person): void {
    TicketStore.requireCreatorOrAffectedPerson(ticket, person);
    if (ticket.status !== 'CL' || ticket.isRated) throw new HttpError(409, 'A pesquisa já foi feita');
    ticket.isRated = true;
  }

  addCommentToTicket({ comments }: DeskTicket, { firstName, lastName }: Person, text: string): void {
    if (text) comments.push({ author: `${firstName} ${lastName}`, text, on: Date.now() });
  }

  /** Approvers can read a ticket, but not change it. */
  private static requireCreatorOrAffectedPerson({ creatorId, affectedId }: DeskTicket, { id }: Person): void {
    if (creatorId !== id && affectedId !== id) throw new HttpError(403, 'Sem permissão');
  }

  static getTicketStatusLabel(code: string): string {
    return serviceDeskStatuses.find((status) => status.code === code)?.text ?? code;
  }

  /** Returns all tickets, after updating the status of those that have been worked on. */
  private listTicketsWithCurrentStatus(): readonly DeskTicket[] {
    for (const ticket of this.tickets) {
      const worked = Date.now() - (ticket.workedOnSince ?? Infinity);
      if (worked > TICKET_IN_PROGRESS_AFTER_MS && ['OP', 'RPC'].includes(ticket.status)) {
        ticket.status = 'WIP';
        ticket.comments.push({
          author: SERVICE_DESK_ANALYST_NAME,
          text: 'Olá! Já estou cuidando do seu chamado.',
          on: Date.now(),
        });
      }
      if (worked > TICKET_SOLVED_AFTER_MS && ticket.status === 'WIP') {
        ticket.status = 'RE';
        ticket.tasks = ticket.tasks.map((task) => ({ ...task, status: 'Concluida' }));
        ticket.comments.push({
          author: SERVICE_DESK_ANALYST_NAME,
          text: 'Pronto! Está tudo certo para você?',
          on: Date.now(),
        });
      }
    }
    return this.tickets;
  }
}
