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
import { removeSignature } from '../../records/file-address';
import type { FileTO } from '../../records/records';
import { Api } from '../../services/api';
import { isUnreachable } from '../../services/busy';
import { settings } from '../../settings/settings';
import { isOfTyped } from '../../shared/text/safe-html';
import { DeskLine } from './desk-line';
import type {
  DeskId,
  NewTicket,
  NewTicketFile,
  ServiceDeskCategoryTO,
  Ticket,
  TicketComment,
  TicketFile,
  TicketQuestion,
  TicketTask,
} from './records';
import { isNow, PENDING, type TicketFilter } from './statuses';
import { research, type Survey } from './surveys';

/** One of the user's own tickets, as the service desk returns it. */
interface ServiceDeskSolicitation {
  id: DeskId;
  idsolicitacao: DeskId;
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
  id: DeskId;
  idsolicitacao: DeskId;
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
  /** "0" marks a file that the service desk stores itself. */
  tipo?: string | number;
  pasta?: string;
  nomeZipado?: string;
  nome?: string;
}

/** Encodes a part of an address. If the service desk has already encoded it, it is not encoded twice. */
function encoded(part = ''): string {
  try {
    return encodeURIComponent(decodeURIComponent(part));
  } catch {
    return encodeURIComponent(part);
  }
}

const readCategoryTexts = (path = '') => ({
  title: path.slice(path.lastIndexOf('.') + 1),
  category: path.replaceAll('.', ' > ').trim(),
});

const serviceLevel = (sla: number | string = '') => (sla === '' ? undefined : Number(sla));

/**
 * Loads and changes tickets in the external service desk, and converts its Portuguese records to the types in
 * `records.ts`.
 */
@Service()
export class ServiceDeskGateway {
  private readonly api = inject(Api);
  private readonly line = inject(DeskLine);

  list({ number, code }: TicketFilter): Observable<Ticket[]> {
    return this.line.userCode().pipe(
      switchMap((user) =>
        this.line.read<ServiceDeskSolicitation>('SERVICE_DESK_GENERAL_LIST_FILTER', user, number, code, 0),
      ),
      throwIfEmpty(),
      map((tickets) =>
        tickets.map((ticket) => ({
          ...readCategoryTexts(ticket.categoria),
          id: ticket.id,
          taskId: ticket.idsolicitacao,
          number: ticket.numero,
          description: ticket.descricao,
          status: ticket.status,
          openedOn: ticket.dtsolicitacao,
          closedOn: ticket.dtfinalizacao,
          creator: ticket.usuarioCriacao,
          affected: ticket.usuarioAfetado,
          sla: serviceLevel(ticket.sla),
          surveyKind: ticket.tipo,
          isRated: ticket.realizouPesquisa === undefined ? undefined : Number(ticket.realizouPesquisa) !== 0,
        })),
      ),
    );
  }

  listPending(): Observable<Ticket[]> {
    return this.line.userCode().pipe(
      switchMap((user) => this.line.read<ServiceDeskApprovalItem>('SERVICE_DESK_PENDING_SOLICITATION', user)),
      throwIfEmpty(),
      map((items) =>
        items.map((item) => ({
          ...readCategoryTexts(item.categoria),
          id: item.idsolicitacao,
          taskId: item.idsolicitacao,
          approvalId: item.id,
          number: item.numsolicitacao,
          description: item.descricao,
          status: PENDING,
          openedOn: item.datacriacao,
          creator: item.solicitante,
          affected: item.solicitante,
          tenant: item.inquilino,
          sla: serviceLevel(item.SLA),
        })),
      ),
    );
  }

  comments({ id }: Ticket): Observable<TicketComment[]> {
    return this.line
      .read<{ nome: string; descricao: string; data: string }>('SERVICE_DESK_LIST_COMMENTS', id)
      .pipe(
        map((comments) =>
          comments.map(({ nome, descricao, data }) => ({ author: nome, text: descricao, date: data })),
        ),
      );
  }

  tasks({ taskId }: Ticket): Observable<TicketTask[]> {
    return this.line
      .read<{ tarefa: string; status: string }>('SERVICE_DESK_LIST_TASKS', taskId)
      .pipe(map((tasks) => tasks.map(({ tarefa, status }) => ({ name: tarefa, status }))));
  }

  questions({ id }: Ticket): Observable<TicketQuestion[]> {
    return this.line
      .read<{ pergunta: string; resposta?: string }>('SERVICE_DESK_PENDING_SOLICITATION_QUESTIONS', id)
      .pipe(
        map((questions) =>
          questions.map(({ pergunta, resposta }) => ({ question: pergunta, answer: resposta })),
        ),
      );
  }

  files({ id }: Pick<Ticket, 'id'>): Observable<TicketFile[]> {
    return this.line.read<ServiceDeskAttachment>('SERVICE_DESK_LIST_ATTACHMENT', id).pipe(
      map((files) =>
        files.map((attachment) => {
          const file = this.fileTO(attachment);
          return { description: attachment.descricao || file.name || '', file };
        }),
      ),
    );
  }

  /**
   * Loads the children of a catalogue node. The id 0 stands for the top level, the groups. Fails if the company has
   * configured no address for new tickets, so that the user can't begin one.
   */
  categories(parentId: number): Observable<ServiceDeskCategoryTO[]> {
    return this.line
      .address('SERVICE_DESK_INSERT_REQUEST')
      .pipe(
        switchMap(() =>
          this.api.getList<ServiceDeskCategoryTO>('/serviceDesk/listCategories', { id: parentId }),
        ),
      );
  }

  /** Returns the id of the new ticket and the number by which users know it. */
  create({ affectedCode, categoryId, description, answers }: NewTicket): Observable<{
    id: string;
    number: string;
  }> {
    return this.line.userCode().pipe(
      switchMap((user) =>
        this.line.write('SERVICE_DESK_INSERT_REQUEST', {
          usuario: affectedCode,
          usuarioCriacao: user,
          resumoSolicitacao: description,
          idCategoria: categoryId,
          descSolicitacao: description,
          lstRespostasPerguntas: answers,
        }),
      ),
      map((response) => {
        const { id, numero } = JSON.parse(response) as { id?: DeskId; numero?: DeskId };
        if (!id || !numero) throw new Error('The service desk has opened no ticket');
        const [wholeId, lastPart = wholeId] = String(id).split(':');
        return { id: lastPart, number: String(numero) };
      }),
    );
  }

  comment({ id }: Ticket, text: string): Observable<unknown> {
    return this.line
      .userCode()
      .pipe(
        switchMap((user) =>
          this.line.write('SERVICE_DESK_INSERT_COMMENT', { id, descricao: text, usuario: user }),
        ),
      );
  }

  /**
   * Returns false if another person has changed the status first. The comment was then not saved either.
   * `previousComments` are the comments before the change, or undefined if they were not loaded.
   */
  changeStatus(
    ticket: Ticket,
    code: string,
    comment = '',
    previousComments?: readonly TicketComment[],
  ): Observable<boolean> {
    const { id, approvalId } = ticket;
    const isApproval = approvalId !== undefined;
    const count = (comments: readonly TicketComment[]) =>
      comments.filter(({ text }) => isOfTyped(text, comment)).length;
    return this.line.userCode().pipe(
      switchMap((user) =>
        this.line.write(isApproval ? 'SERVICE_DESK_APPROVE_SOLICITATION' : 'SERVICE_DESK_CHANGE_STATUS', {
          idSolicitacao: String(isApproval ? approvalId : id),
          matricula: user,
          newCodStatus: code,
          descricao: comment,
        }),
      ),
      map(() => true),
      this.orDone(
        ticket,
        (current) => current?.status !== ticket.status,
        (current, error) => {
          // A decided approval is no longer in the list, so its new status is unknown. If only the response was lost,
          // the user's decision was probably saved.
          const isOwnChange = isApproval ? isUnreachable(error) : isNow(code, current);
          if (!isOwnChange || !comment) return of(isOwnChange);
          return this.comments(ticket).pipe(
            map((comments) => !!previousComments && count(comments) > count(previousComments)),
          );
        },
      ),
    );
  }

  /**
   * At a retry, the file is not attached again if the ticket already has it: only the response of the first attempt was
   * lost.
   */
  attach(id: DeskId, { name, address, description }: NewTicketFile, isRetry: boolean): Observable<unknown> {
    const insert = this.line.write('SERVICE_DESK_INSERT_ATTACHMENT', {
      idSolicitacao: id,
      nome: name,
      url: address,
      tipo: '1',
      descricao: description,
    });
    if (!isRetry) return insert;
    return this.files({ id }).pipe(
      defaultIfEmpty([]),
      switchMap((files) => (files.some(({ file }) => file.secureS3Url === address) ? of(null) : insert)),
    );
  }

  /** Returns false if the ticket already had a completed survey. */
  rate(ticket: Ticket, survey: Survey, answers: readonly string[], comment: string): Observable<boolean> {
    return this.line
      .write('SERVICE_DESK_INSERT_RESEARCH', research(survey, ticket.id, answers, comment))
      .pipe(
        map(() => true),
        this.orDone(ticket, (current) => current?.isRated === true),
      );
  }

  /** The address from which the service desk downloads a file that the app has uploaded. */
  publicAddress(name: string): string {
    return `${settings.publicStorageUrl}serviceDesk/${encoded(name)}`;
  }

  /**
   * The service desk gives no reasons for errors, and its response may get lost. So after an error the ticket is loaded
   * again. If `isDone` finds the wanted change in it, the call succeeds, and `isFromHere` tells whether this call made
   * the change or another person.
   */
  private orDone(
    ticket: Ticket,
    isDone: (current?: Ticket) => boolean,
    isFromHere: (current: Ticket | undefined, error: unknown) => Observable<boolean> = () => of(false),
  ): MonoTypeOperatorFunction<boolean> {
    return catchError((error) =>
      this.find(ticket).pipe(
        switchMap((current) =>
          isDone(current) ? isFromHere(current, error) : throwError(() => error as unknown),
        ),
      ),
    );
  }

  /** Loads the current state of the ticket. Returns undefined if the service desk no longer lists it. */
  find({ id, number, approvalId }: Ticket): Observable<Ticket | undefined> {
    const tickets =
      approvalId === undefined ? this.list({ number: number || '0', code: 'T' }) : this.listPending();
    return tickets.pipe(
      map((found) => found.find((ticket) => ticket.id === id && ticket.approvalId === approvalId)),
    );
  }

  private fileTO({ url = '', tipo, pasta, nomeZipado, nome }: ServiceDeskAttachment): FileTO {
    const isKeptThere = String(tipo) === '0';
    const name = nome ?? (isKeptThere ? nomeZipado : removeSignature(url).split('/').pop());
    return {
      name,
      secureS3Url: isKeptThere ? `${url}p=${encoded(pasta)}&a=${encoded(nomeZipado)}` : url,
    };
  }
}
