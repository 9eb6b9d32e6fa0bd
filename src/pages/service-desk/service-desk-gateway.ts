import { inject, Service } from '@angular/core';
import {
  catchError,
  defaultIfEmpty,
  map,
  type MonoTypeOperatorFunction,
  type Observable,
  of,
  switchMap,
  throwError,
  throwIfEmpty,
} from 'rxjs';
import { removeSignatureFromFileAddress } from '../../records/file-address';
import type { FileTO } from '../../records/records';
import { AppEvents, getEndOfStaleDataPeriod } from '../../services/app-events';
import { Api } from '../../services/server/api';
import { ignoreErrorIfRequestSucceeded, searchForSentChange } from '../../services/server/request-retries';
import { isServerUnreachableError } from '../../services/server/server-errors';
import { settings } from '../../settings/settings';
import { matchesTypedText } from '../../shared/text/safe-html';
import type {
  NewTicket,
  NewTicketFile,
  ServiceDeskCategoryTO,
  ServiceDeskId,
  Ticket,
  TicketComment,
  TicketFile,
  TicketQuestion,
  TicketTask,
} from './records';
import { ServiceDeskClient } from './service-desk-client';
import { hasTicketStatus, PENDING_TICKET_STATUS, type TicketFilter } from './statuses';
import { type Survey, toServiceDeskSurveyRecord } from './surveys';

/** One of the user's own tickets, as the service desk returns it. */
interface ServiceDeskSolicitation {
  id: ServiceDeskId;
  idsolicitacao: ServiceDeskId;
  numero: string;
  status: string;
  dtsolicitacao?: string;
  dtfinalizacao?: string;
  categoria?: string;
  descricao?: string;
  usuarioCriacao?: string;
  usuarioAfetado?: string;
  realizouPesquisa?: number;
  sla?: number | string;
  tipo?: string;
}

/**
 * A ticket that waits for the user's approval, as the service desk returns it. `id` is the id of the approval, not of
 * the ticket.
 */
interface ServiceDeskApprovalItem {
  id: ServiceDeskId;
  idsolicitacao: ServiceDeskId;
  numsolicitacao: string;
  datacriacao?: string;
  inquilino?: string;
  categoria?: string;
  descricao?: string;
  solicitante?: string;
  SLA?: number | string;
}

interface ServiceDeskAttachment {
  descricao?: string;
  url?: string;
  /** "0" if the file is stored in the service desk itself. */
  tipo?: string | number;
  pasta?: string;
  nomeZipado?: string;
  nome?: string;
}

/** Encodes a part of an address. A part that is already encoded stays unchanged. */
function encodeUrlPart(part = ''): string {
  try {
    return encodeURIComponent(decodeURIComponent(part));
  } catch {
    return encodeURIComponent(part);
  }
}

const parseTicketCategoryPath = (path = '') => ({
  title: path.slice(path.lastIndexOf('.') + 1),
  category: path.replaceAll('.', ' > ').trim(),
});

const toServiceLevelCode = (sla: number | string = '') => (sla === '' ? undefined : Number(sla));

/**
 * Loads and changes tickets in the external service desk, and converts its Portuguese records to the types in
 * `records.ts`.
 */
@Service()
export class ServiceDeskGateway {
  private readonly api = inject(Api);
  private readonly client = inject(ServiceDeskClient);
  private readonly events = inject(AppEvents);

  listTickets({ ticketNumber, statusCode }: TicketFilter): Observable<Ticket[]> {
    return this.client.getServiceDeskUserCode().pipe(
      switchMap((user) =>
        this.client.loadServiceDeskList<ServiceDeskSolicitation>(
          'SERVICE_DESK_GENERAL_LIST_FILTER',
          user,
          ticketNumber,
          statusCode,
          0,
        ),
      ),
      throwIfEmpty(),
      map((tickets) =>
        tickets.map((ticket) => ({
          ...parseTicketCategoryPath(ticket.categoria),
          id: ticket.id,
          taskId: ticket.idsolicitacao,
          number: ticket.numero,
          description: ticket.descricao,
          status: ticket.status,
          openedOn: ticket.dtsolicitacao,
          closedOn: ticket.dtfinalizacao,
          creator: ticket.usuarioCriacao,
          affected: ticket.usuarioAfetado,
          sla: toServiceLevelCode(ticket.sla),
          surveyKind: ticket.tipo,
          isRated: ticket.realizouPesquisa === undefined ? undefined : Number(ticket.realizouPesquisa) !== 0,
        })),
      ),
    );
  }

  listTicketsToApprove(): Observable<Ticket[]> {
    return this.client.getServiceDeskUserCode().pipe(
      switchMap((user) =>
        this.client.loadServiceDeskList<ServiceDeskApprovalItem>('SERVICE_DESK_PENDING_SOLICITATION', user),
      ),
      throwIfEmpty(),
      map((items) =>
        items.map((item) => ({
          ...parseTicketCategoryPath(item.categoria),
          id: item.idsolicitacao,
          taskId: item.idsolicitacao,
          approvalId: item.id,
          number: item.numsolicitacao,
          description: item.descricao,
          status: PENDING_TICKET_STATUS,
          openedOn: item.datacriacao,
          creator: item.solicitante,
          affected: item.solicitante,
          tenant: item.inquilino,
          sla: toServiceLevelCode(item.SLA),
        })),
      ),
    );
  }

  listComments({ id }: Ticket): Observable<TicketComment[]> {
    return this.client
      .loadServiceDeskList<{ nome: string; descricao: string; data: string }>(
        'SERVICE_DESK_LIST_COMMENTS',
        id,
      )
      .pipe(
        map((comments) =>
          comments.map(({ nome, descricao, data }) => ({ author: nome, text: descricao, date: data })),
        ),
      );
  }

  listTasks({ taskId }: Ticket): Observable<TicketTask[]> {
    return this.client
      .loadServiceDeskList<{ tarefa: string; status: string }>('SERVICE_DESK_LIST_TASKS', taskId)
      .pipe(map((tasks) => tasks.map(({ tarefa, status }) => ({ name: tarefa, status }))));
  }

  listQuestions({ id }: Ticket): Observable<TicketQuestion[]> {
    return this.client
      .loadServiceDeskList<{ pergunta: string; resposta?: string }>(
        'SERVICE_DESK_PENDING_SOLICITATION_QUESTIONS',
        id,
      )
      .pipe(
        map((questions) =>
          questions.map(({ pergunta, resposta }) => ({ question: pergunta, answer: resposta })),
        ),
      );
  }

  listFiles({ id }: Pick<Ticket, 'id'>): Observable<TicketFile[]> {
    return this.client.loadServiceDeskList<ServiceDeskAttachment>('SERVICE_DESK_LIST_ATTACHMENT', id).pipe(
      map((files) =>
        files.map((attachment) => {
          const file = this.toFileTO(attachment);
          return { description: attachment.descricao || file.name || '', file };
        }),
      ),
    );
  }

  /**
   * Loads the options below a group, service or category. For the id 0 it loads the groups. Fails if the company has
   * configured no address for new tickets, so that the user can't begin a ticket.
   */
  listSubcategories(parentId: number): Observable<ServiceDeskCategoryTO[]> {
    return this.client
      .getServiceDeskAddress('SERVICE_DESK_INSERT_REQUEST')
      .pipe(
        switchMap(() =>
          this.api.getList<ServiceDeskCategoryTO>('/serviceDesk/listCategories', { id: parentId }),
        ),
      );
  }

  /** Returns the id of the new ticket and the ticket number that users see. */
  createTicket({ affectedUserCode, categoryId, description, answers }: NewTicket): Observable<{
    id: string;
    number: string;
  }> {
    return this.client.getServiceDeskUserCode().pipe(
      switchMap((user) =>
        this.client.sendRecordToServiceDesk('SERVICE_DESK_INSERT_REQUEST', {
          usuario: affectedUserCode,
          usuarioCriacao: user,
          resumoSolicitacao: description,
          idCategoria: categoryId,
          descSolicitacao: description,
          lstRespostasPerguntas: answers,
        }),
      ),
      map((response) => {
        const { id, numero } = JSON.parse(response) as { id?: ServiceDeskId; numero?: ServiceDeskId };
        if (!id || !numero) throw new Error('The service desk has opened no ticket');
        const [wholeId, lastPart = wholeId] = String(id).split(':');
        return { id: lastPart, number: String(numero) };
      }),
    );
  }

  addComment({ id }: Ticket, text: string): Observable<unknown> {
    return this.client.getServiceDeskUserCode().pipe(
      switchMap((user) =>
        this.client.sendRecordToServiceDesk('SERVICE_DESK_INSERT_COMMENT', {
          id,
          descricao: text,
          usuario: user,
        }),
      ),
    );
  }

  /**
   * Returns false if another person has changed the status first. The server has then not saved the comment.
   * `previousComments` are the comments before the change, or undefined if they had not loaded.
   */
  changeTicketStatus(
    ticket: Ticket,
    code: string,
    comment = '',
    previousComments?: readonly TicketComment[],
  ): Observable<boolean> {
    const { id, approvalId } = ticket;
    const isApproval = approvalId !== undefined;
    const count = (comments: readonly TicketComment[]) =>
      comments.filter(({ text }) => matchesTypedText(text, comment)).length;
    return this.client.getServiceDeskUserCode().pipe(
      switchMap((user) =>
        this.client.sendRecordToServiceDesk(
          isApproval ? 'SERVICE_DESK_APPROVE_SOLICITATION' : 'SERVICE_DESK_CHANGE_STATUS',
          {
            idSolicitacao: String(isApproval ? approvalId : id),
            matricula: user,
            newCodStatus: code,
            descricao: comment,
          },
        ),
      ),
      map(() => true),
      this.checkTicketAfterError(
        ticket,
        (current) => current?.status !== ticket.status,
        (current, error) => {
          // After an approval or refusal, the service desk no longer returns the ticket, so the app can't see who has
          // decided. If the response was lost, the app assumes that the user's own decision was saved. If the server
          // has rejected the decision, another person was faster.
          const isOwnChange = isApproval ? isServerUnreachableError(error) : hasTicketStatus(code, current);
          if (!isOwnChange || !comment) return of(isOwnChange);
          const containsNewComment = (comments: readonly TicketComment[]) =>
            !!previousComments && count(comments) > count(previousComments);
          return searchForSentChange(
            this.listComments(ticket),
            containsNewComment,
            this.events.staleDataPeriodEnd,
          ).pipe(map(containsNewComment));
        },
      ),
    );
  }

  /** Attaches a file to the ticket. A retry first checks whether the ticket already contains the file. */
  attachFile(
    id: ServiceDeskId,
    { name, address, description }: NewTicketFile,
    isRetry: boolean,
  ): Observable<unknown> {
    const files = this.listFiles({ id }).pipe(defaultIfEmpty([]));
    const containsFile = (files: readonly TicketFile[]) =>
      files.some(({ file }) => file.secureS3Url === address);
    const insert = this.client
      .sendRecordToServiceDesk('SERVICE_DESK_INSERT_ATTACHMENT', {
        idSolicitacao: id,
        nome: name,
        url: address,
        tipo: '1',
        descricao: description,
      })
      .pipe(ignoreErrorIfRequestSucceeded(files, containsFile));
    if (!isRetry) return insert;
    return searchForSentChange(files, containsFile, this.events.staleDataPeriodEnd).pipe(
      switchMap((files) => (containsFile(files) ? of(null) : insert)),
    );
  }

  /** Returns false if the ticket already had a completed survey. */
  sendSurvey(
    ticket: Ticket,
    survey: Survey,
    answers: readonly string[],
    comment: string,
  ): Observable<boolean> {
    return this.client
      .sendRecordToServiceDesk(
        'SERVICE_DESK_INSERT_RESEARCH',
        toServiceDeskSurveyRecord(survey, ticket.id, answers, comment),
      )
      .pipe(
        map(() => true),
        this.checkTicketAfterError(
          ticket,
          (current) => current?.isRated === true,
          // If only the response was lost, the completed survey is the user's own.
          (_current, error) => of(isServerUnreachableError(error)),
        ),
      );
  }

  /** The address from which the service desk downloads a file that the app has uploaded. */
  getPublicFileAddress(name: string): string {
    return `${settings.publicStorageUrl}serviceDesk/${encodeUrlPart(name)}`;
  }

  /**
   * Loads the ticket again after an error, because the change may have succeeded anyway. `isDone` returns true if the
   * ticket contains the change. `isFromHere` returns true if this user made the change, and not another person.
   */
  private checkTicketAfterError(
    ticket: Ticket,
    isDone: (current?: Ticket) => boolean,
    isFromHere: (current: Ticket | undefined, error: unknown) => Observable<boolean>,
  ): MonoTypeOperatorFunction<boolean> {
    return catchError((error) =>
      searchForSentChange(this.reloadTicket(ticket), isDone, getEndOfStaleDataPeriod()).pipe(
        switchMap((current) =>
          isDone(current) ? isFromHere(current, error) : throwError(() => error as unknown),
        ),
      ),
    );
  }

  /** Loads the current state of the ticket. Returns undefined if the service desk no longer lists it. */
  reloadTicket({ id, number, approvalId }: Ticket): Observable<Ticket | undefined> {
    const tickets =
      approvalId === undefined
        ? this.listTickets({ ticketNumber: number || '0', statusCode: 'T' })
        : this.listTicketsToApprove();
    return tickets.pipe(
      map((found) => found.find((ticket) => ticket.id === id && ticket.approvalId === approvalId)),
    );
  }

  private toFileTO({ url = '', tipo, pasta, nomeZipado, nome }: ServiceDeskAttachment): FileTO {
    const isKeptThere = String(tipo) === '0';
    const name = nome ?? (isKeptThere ? nomeZipado : removeSignatureFromFileAddress(url).split('/').pop());
    return {
      name,
      secureS3Url: isKeptThere ? `${url}p=${encodeUrlPart(pasta)}&a=${encodeUrlPart(nomeZipado)}` : url,
    };
  }
}
