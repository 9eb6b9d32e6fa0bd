import { inject, Service } from '@angular/core';
import {
  catchError,
  defer,
  map,
  type Observable,
  of,
  type OperatorFunction,
  shareReplay,
  switchMap,
  tap,
} from 'rxjs';
import type { FileTO } from '../../records/records';
import { Account } from '../../services/account';
import { Api } from '../../services/api';
import { isTooLong } from '../../services/busy';
import { orArrived } from '../../services/until-reached';
import { settings } from '../../settings/settings';
import { isOfTyped } from '../../shared/text/safe-html';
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

type AddressType =
  | 'SERVICE_DESK_GENERAL_LIST_FILTER'
  | 'SERVICE_DESK_PENDING_SOLICITATION'
  | 'SERVICE_DESK_LIST_COMMENTS'
  | 'SERVICE_DESK_INSERT_COMMENT'
  | 'SERVICE_DESK_LIST_ATTACHMENT'
  | 'SERVICE_DESK_INSERT_ATTACHMENT'
  | 'SERVICE_DESK_APPROVE_SOLICITATION'
  | 'SERVICE_DESK_CHANGE_STATUS'
  | 'SERVICE_DESK_LIST_TASKS'
  | 'SERVICE_DESK_PENDING_SOLICITATION_QUESTIONS'
  | 'SERVICE_DESK_INSERT_REQUEST'
  | 'SERVICE_DESK_INSERT_RESEARCH';

interface ServiceDeskUrlTO {
  type: string;
  url: string;
}

/** A ticket of the user's own. */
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

/** A ticket that the user is asked to approve. Here `id` is the approval's. */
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
  /** "0" for a file that the desk keeps itself. */
  tipo?: string | number;
  pasta?: string;
  nomeZipado?: string;
  nome?: string;
}

/** What keeps the app from asking the desk at all, in words for the user. */
export class DeskTrouble extends Error {}

const INCOMPLETE =
  'Algumas URLs de consulta e inserção de dados não estão cadastradas. Favor entrar em contato com o administrador da plataforma.';
const UNKNOWN_USER = 'O seu usuário não tem código no service desk. Fale com o administrador da plataforma.';

/** The words for a failure: what keeps the app from asking, a text that is too long, or else the phrase. */
export const troubleOr =
  (phrase: string) =>
  (error: unknown): string => {
    if (isTooLong(error)) return 'O texto é longo demais';
    return error instanceof DeskTrouble ? error.message : phrase;
  };

/** As one part of an address, also where the desk has encoded it already. */
function encoded(part = ''): string {
  try {
    return encodeURIComponent(decodeURIComponent(part));
  } catch {
    return encodeURIComponent(part);
  }
}

const category = (path = '') => ({
  title: path.slice(path.lastIndexOf('.') + 1),
  category: path.replaceAll('.', ' > ').trim(),
});

const serviceLevel = (sla: number | string = '') => (sla === '' ? undefined : Number(sla));

/**
 * The outside service desk, which the server calls for the app. Nothing else knows the desk's addresses and the
 * spelling of its records.
 */
@Service()
export class ServiceDeskGateway {
  private readonly account = inject(Account);
  private readonly api = inject(Api);

  private addresses?: Observable<ReadonlyMap<string, string>>;
  /** The addresses of those that may have arrived. */
  private readonly sentFiles = new Set<string>();
  private readonly attempts = new Map<string, readonly TicketComment[] | undefined>();

  list({ number, code }: TicketFilter): Observable<Ticket[]> {
    return this.externalCode().pipe(
      switchMap((user) =>
        this.read<ServiceDeskSolicitation>('SERVICE_DESK_GENERAL_LIST_FILTER', user, number, code, 0),
      ),
      map((tickets) =>
        tickets.map((ticket) => ({
          ...category(ticket.categoria),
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
    return this.externalCode().pipe(
      switchMap((user) => this.read<ServiceDeskApprovalItem>('SERVICE_DESK_PENDING_SOLICITATION', user)),
      map((items) =>
        items.map((item) => ({
          ...category(item.categoria),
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
    return this.read<{ nome: string; descricao: string; data: string }>(
      'SERVICE_DESK_LIST_COMMENTS',
      id,
    ).pipe(
      map((comments) =>
        comments.map(({ nome, descricao, data }) => ({ author: nome, text: descricao, date: data })),
      ),
    );
  }

  tasks({ taskId }: Ticket): Observable<TicketTask[]> {
    return this.read<{ tarefa: string; status: string }>('SERVICE_DESK_LIST_TASKS', taskId).pipe(
      map((tasks) => tasks.map(({ tarefa, status }) => ({ name: tarefa, status }))),
    );
  }

  questions({ id }: Ticket): Observable<TicketQuestion[]> {
    return this.read<{ pergunta: string; resposta?: string }>(
      'SERVICE_DESK_PENDING_SOLICITATION_QUESTIONS',
      id,
    ).pipe(
      map((questions) =>
        questions.map(({ pergunta, resposta }) => ({ question: pergunta, answer: resposta })),
      ),
    );
  }

  files({ id }: Pick<Ticket, 'id'>): Observable<TicketFile[]> {
    return this.read<ServiceDeskAttachment>('SERVICE_DESK_LIST_ATTACHMENT', id).pipe(
      map((files) =>
        files.map((attachment) => {
          const file = this.fileTO(attachment);
          return { description: attachment.descricao || file.name || '', file };
        }),
      ),
    );
  }

  /** What is below a node of the catalogue; 0 stands for its groups. Without a way to the desk none is offered. */
  categories(parentId: number): Observable<ServiceDeskCategoryTO[]> {
    return this.address('SERVICE_DESK_INSERT_REQUEST').pipe(
      switchMap(() =>
        this.api.getList<ServiceDeskCategoryTO>('/serviceDesk/listCategories', { id: parentId }),
      ),
    );
  }

  /** Answers the new ticket's id and the number that people know it by. */
  create({ affectedCode, categoryId, description, answers }: NewTicket): Observable<{
    id: string;
    number: string;
  }> {
    return this.externalCode().pipe(
      switchMap((user) =>
        this.write('SERVICE_DESK_INSERT_REQUEST', {
          usuario: affectedCode,
          usuarioCriacao: user,
          resumoSolicitacao: description,
          idCategoria: categoryId,
          descSolicitacao: description,
          lstRespostasPerguntas: answers,
        }),
      ),
      map((answer) => {
        const { id, numero } = JSON.parse(answer) as { id?: DeskId; numero?: DeskId };
        if (!id || !numero) throw new Error('The service desk has opened no ticket');
        const [whole, part = whole] = String(id).split(':');
        return { id: part, number: String(numero) };
      }),
    );
  }

  comment({ id }: Ticket, text: string): Observable<unknown> {
    return this.externalCode().pipe(
      switchMap((user) => this.write('SERVICE_DESK_INSERT_COMMENT', { id, descricao: text, usuario: user })),
    );
  }

  /** Answers whether it was still to be changed: others may have been faster, and the comment has not arrived then. */
  changeStatus(ticket: Ticket, code: string, comment: string): Observable<boolean> {
    const { id, approvalId } = ticket;
    const count = (comments: readonly TicketComment[]) =>
      comments.filter(({ text }) => isOfTyped(text, comment)).length;
    const isApproval = approvalId !== undefined;
    const request = this.externalCode().pipe(
      switchMap((user) =>
        this.write(isApproval ? 'SERVICE_DESK_APPROVE_SOLICITATION' : 'SERVICE_DESK_CHANGE_STATUS', {
          idSolicitacao: String(isApproval ? approvalId : id),
          matricula: user,
          newCodStatus: code,
          descricao: comment,
        }),
      ),
    );
    // With a comment there is more to arrive than the status, and a second try is refused.
    const sending: Observable<unknown> = comment
      ? this.saidBefore(ticket, [id, code, comment].join(' ')).pipe(
          switchMap((before) =>
            request.pipe(
              orArrived(
                this.comments(ticket),
                (now) => before && count(now) > count(before),
                () => true,
              ),
            ),
          ),
        )
      : request.pipe(orArrived(this.find(ticket), (now) => isNow(code, now)));
    return sending.pipe(this.unlessDone(ticket, (now) => now?.status !== ticket.status));
  }

  /** The comments before the first try; nothing where the desk did not tell. */
  private saidBefore(ticket: Ticket, attempt: string): Observable<readonly TicketComment[] | undefined> {
    if (this.attempts.has(attempt)) return of(this.attempts.get(attempt));
    return this.comments(ticket).pipe(
      catchError(() => of(undefined)),
      tap((comments) => this.attempts.set(attempt, comments)),
    );
  }

  /** Tried again, a file that has arrived without an answer is not attached twice. */
  attach(id: DeskId, { name, address, description }: NewTicketFile): Observable<unknown> {
    const insert = this.write('SERVICE_DESK_INSERT_ATTACHMENT', {
      idSolicitacao: id,
      nome: name,
      url: address,
      tipo: '1',
      descricao: description,
    });
    return defer(() => {
      const isFirst = !this.sentFiles.has(address);
      this.sentFiles.add(address);
      if (isFirst) return insert;
      return this.files({ id }).pipe(
        switchMap((files) => (files.some(({ file }) => file.secureS3Url === address) ? of(null) : insert)),
      );
    });
  }

  /** Answers whether the survey was still open. */
  rate(ticket: Ticket, survey: Survey, answers: readonly string[], comment: string): Observable<boolean> {
    return this.write('SERVICE_DESK_INSERT_RESEARCH', research(survey, ticket.id, answers, comment)).pipe(
      this.unlessDone(ticket, (now) => now?.isRated === true),
    );
  }

  /** Where the desk finds a file that the app has stored. */
  publicAddress(name: string): string {
    return `${settings.publicStorageUrl}serviceDesk/${encoded(name)}`;
  }

  /** The desk does not say why it refuses: the ticket shows whether what was asked for has happened already. */
  private unlessDone(ticket: Ticket, isDone: (now?: Ticket) => boolean): OperatorFunction<unknown, boolean> {
    return (answer) =>
      answer.pipe(
        map(() => true),
        catchError((error) =>
          this.find(ticket).pipe(
            map((now) => {
              if (isDone(now)) return false;
              throw error;
            }),
          ),
        ),
      );
  }

  /** The ticket as the desk has it now. */
  find({ id, number, approvalId }: Ticket): Observable<Ticket | undefined> {
    const tickets =
      approvalId === undefined ? this.list({ number: number || '0', code: 'T' }) : this.listPending();
    return tickets.pipe(
      map((found) => found.find((ticket) => ticket.id === id && ticket.approvalId === approvalId)),
    );
  }

  private fileTO({ url = '', tipo, pasta, nomeZipado, nome }: ServiceDeskAttachment): FileTO {
    const isKeptThere = String(tipo) === '0';
    const name = nome ?? (isKeptThere ? nomeZipado : url.split('/').pop());
    return {
      name,
      secureS3Url: isKeptThere ? `${url}p=${encoded(pasta)}&a=${encoded(nomeZipado)}` : url,
    };
  }

  /** By this code the outside desk knows the user. */
  private externalCode(): Observable<string> {
    return defer(async () => this.account.loggedUser() ?? this.account.getCachedLoggedUserMobile()).pipe(
      map(({ externalCode }) => {
        if (!externalCode) throw new DeskTrouble(UNKNOWN_USER);
        return externalCode;
      }),
    );
  }

  private address(type: AddressType): Observable<string> {
    this.addresses ??= this.api.getList<ServiceDeskUrlTO>('/serviceDesk/getUrls').pipe(
      map((entries) => new Map(entries.map(({ type, url }) => [type, url]))),
      // A request that hangs or fails begins anew with the next try.
      shareReplay({ bufferSize: 1, refCount: true }),
    );
    return this.addresses.pipe(
      map((addresses) => {
        const address = addresses.get(type);
        if (address) return address;
        // The company may complete them meanwhile.
        this.addresses = undefined;
        throw new DeskTrouble(INCOMPLETE);
      }),
    );
  }

  private read<Row>(type: AddressType, ...parts: DeskId[]): Observable<Row[]> {
    return this.address(type).pipe(
      switchMap((address) =>
        this.api.get<{ result: string }>('/system/jsonParse', {
          // Typed text must not lead to another address.
          url: address + parts.map(encodeURIComponent).join('/'),
        }),
      ),
      map(({ result }) => {
        // The desk writes null for whatever it does not know.
        const rows: unknown = JSON.parse(result, (_key, value: unknown) => value ?? undefined);
        if (!Array.isArray(rows)) throw new Error('The service desk has answered no list');
        return rows.filter(Boolean) as Row[];
      }),
    );
  }

  /** The server reads only the address, not the body. */
  private write(type: AddressType, record: object): Observable<string> {
    return this.address(type).pipe(
      switchMap((url) =>
        this.api.send('POST', '/system/jsonParse', {}, { url, json: JSON.stringify(record) }),
      ),
    );
  }
}
