import Type, { type Static, type TSchema } from 'typebox';
import { Check } from 'typebox/value';
import { type Feature, HttpError } from '../../feature.ts';
import { createPdf } from '../../office.ts';
import type { Person } from '../../seed/people.ts';
import { catalogue, listSubcategories } from './catalogue.ts';
import { type DeskTicket, TicketStore } from './desk.ts';

const SERVICE_DESK_URL = 'https://desk.invalid/rest';

const NumberOrText = Type.Union([Type.String(), Type.Integer()]);
const Text = Type.String({ minLength: 1 });
const NewComment = Type.Object({ id: NumberOrText, descricao: Text });
const NewFile = Type.Object({
  idSolicitacao: NumberOrText,
  nome: Text,
  url: Text,
  tipo: Type.Literal('1'),
  descricao: Text,
});
const StatusChange = Type.Object({
  idSolicitacao: Type.String(),
  newCodStatus: Type.String(),
  descricao: Type.String(),
});
const NewRequest = Type.Object({
  usuario: Text,
  descSolicitacao: Text,
  idCategoria: NumberOrText,
  lstRespostasPerguntas: Type.Array(Type.Union([Type.String(), Type.Null()])),
});
const Research = Type.Object({
  idSolicitacao: Type.String(),
  nome: Text,
  perguntas: Type.Array(Type.Object({ resposta: Text }), { minItems: 3 }),
});

/**
 * The service desk gives each ticket three ids: one for the ticket, one for its request and one for its approval. The
 * sandbox adds these numbers to the ticket's id to get the other two.
 */
const REQUEST_ID_MINUS_TICKET_ID = 900_000;
const APPROVAL_ID_MINUS_TICKET_ID = 500_000;

const formatDate = (time?: number) =>
  time === undefined
    ? ''
    : new Date(time)
        .toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short', timeZone: 'America/Sao_Paulo' })
        .replace(',', '');

function parseJson<Schema extends TSchema>(schema: Schema, json: string): Static<Schema> {
  try {
    const record: unknown = JSON.parse(json);
    if (Check(schema, record)) return record;
  } catch {
    // The text is not valid JSON.
  }
  throw new HttpError(400, 'O service desk recusou o registro');
}

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files } = world;
    const desk = world.get(TicketStore);
    const getPersonName = (id: number) => {
      const person = company.findPerson(id);
      return person && `${person.firstName} ${person.lastName}`;
    };
    const getTicket = (user: Person, id: number | string, offset = 0) =>
      desk.getTicket(Number(id) - offset, user);
    /** Throws an error if the address contains the code of another user. */
    const requireSelf = (user: Person, code: string) => {
      if (code !== user.externalCode) throw new HttpError(403, 'Sem permissão');
    };

    const toSolicitation = (ticket: DeskTicket) => ({
      id: ticket.id,
      idsolicitacao: REQUEST_ID_MINUS_TICKET_ID + ticket.id,
      numero: String(ticket.id),
      status: TicketStore.getTicketStatusLabel(ticket.status),
      dtsolicitacao: formatDate(ticket.openedOn),
      dtfinalizacao: formatDate(ticket.closedOn),
      categoria: ticket.category,
      descricao: ticket.description,
      usuarioCriacao: getPersonName(ticket.creatorId),
      usuarioAfetado: getPersonName(ticket.affectedId),
      realizouPesquisa: ticket.isRated ? 1 : 0,
      sla: ticket.sla,
      tipo: ticket.surveyKind,
    });

    const readHandlers: Record<string, (user: Person, ...parts: string[]) => unknown[]> = {
      SERVICE_DESK_GENERAL_LIST_FILTER: (user, code, number = '0', status = 'T') => {
        requireSelf(user, code);
        return desk
          .listTicketsOf(user)
          .filter((ticket) => number.trim() === '0' || String(ticket.id) === number.trim())
          .filter((ticket) => status === 'T' || ticket.status === status)
          .map(toSolicitation);
      },
      SERVICE_DESK_PENDING_SOLICITATION: (user, code) => {
        requireSelf(user, code);
        return desk.listTicketsToApprove(user).map((ticket) => ({
          id: APPROVAL_ID_MINUS_TICKET_ID + ticket.id,
          // Pages that are opened from an approval find the ticket by this id.
          idsolicitacao: ticket.id,
          numsolicitacao: String(ticket.id),
          datacriacao: formatDate(ticket.openedOn),
          inquilino: company.configuration.title,
          categoria: ticket.category,
          descricao: ticket.description,
          solicitante: getPersonName(ticket.creatorId),
          SLA: ticket.sla,
        }));
      },
      SERVICE_DESK_LIST_COMMENTS: (user, id) =>
        getTicket(user, id).comments.map(({ author, text, on }) => ({
          nome: author,
          descricao: text,
          data: formatDate(on),
        })),
      SERVICE_DESK_LIST_ATTACHMENT: (user, id) =>
        getTicket(user, id).files.map((file) => ({
          ...file,
          url: file.url || company.toAbsoluteUrl('/media/desk/file?'),
        })),
      SERVICE_DESK_LIST_TASKS: (user, id) =>
        getTicket(user, id, Number(id) > REQUEST_ID_MINUS_TICKET_ID ? REQUEST_ID_MINUS_TICKET_ID : 0).tasks,
      SERVICE_DESK_PENDING_SOLICITATION_QUESTIONS: (user, id) => getTicket(user, id).questions,
    };

    const writeHandlers: Record<string, (user: Person, json: string) => object> = {
      SERVICE_DESK_INSERT_COMMENT: (user, json) => {
        const { id, descricao } = parseJson(NewComment, json);
        desk.addCommentToTicket(getTicket(user, id), user, descricao);
        return {};
      },
      SERVICE_DESK_INSERT_ATTACHMENT: (user, json) => {
        const { idSolicitacao, ...file } = parseJson(NewFile, json);
        if (!file.url.startsWith(company.toAbsoluteUrl('/media/storage/serviceDesk/')))
          throw new HttpError(400, 'Arquivo desconhecido');
        const { nome, url, tipo, descricao } = file;
        getTicket(user, idSolicitacao).files.push({ nome, url, tipo, descricao });
        return {};
      },
      SERVICE_DESK_APPROVE_SOLICITATION: (user, json) => {
        const { idSolicitacao, newCodStatus, descricao } = parseJson(StatusChange, json);
        if (!['APP', 'REJ'].includes(newCodStatus)) throw new HttpError(400, 'Status desconhecido');
        desk.approveOrRejectTicket(
          getTicket(user, idSolicitacao, APPROVAL_ID_MINUS_TICKET_ID),
          user,
          newCodStatus === 'APP',
          descricao,
        );
        return {};
      },
      SERVICE_DESK_CHANGE_STATUS: (user, json) => {
        const { idSolicitacao, newCodStatus, descricao } = parseJson(StatusChange, json);
        desk.changeTicketStatus(getTicket(user, idSolicitacao), user, newCodStatus, descricao);
        return {};
      },
      SERVICE_DESK_INSERT_REQUEST: (user, json) => {
        const request = parseJson(NewRequest, json);
        const affected = company.people.find(
          ({ active, externalCode }) => active && externalCode === request.usuario,
        );
        const category = catalogue.find(
          ({ id, categoryId }) => categoryId === request.idCategoria && listSubcategories(id)[0].id === id,
        );
        const isMissing = category?.questions?.some(
          ({ order }, i) => order === 1 && !request.lstRespostasPerguntas[i],
        );
        if (!affected || !category || isMissing)
          throw new HttpError(400, 'O service desk recusou o registro');
        if (category.path.includes('Serviços ao Funcionário') && affected !== user)
          throw new HttpError(403, 'Sem permissão');
        const { id } = desk.open(
          category,
          { creator: user, affected },
          request.descSolicitacao,
          request.lstRespostasPerguntas,
        );
        return { id: `cr:${id}`, numero: String(id) };
      },
      SERVICE_DESK_INSERT_RESEARCH: (user, json) => {
        desk.markTicketAsRated(getTicket(user, parseJson(Research, json).idSolicitacao), user);
        return {};
      },
    };

    const addresses = [
      ...Object.keys(readHandlers),
      ...Object.keys(writeHandlers),
      'SERVICE_DESK_GET_FILE',
    ].map((type) => ({
      type,
      url: `${SERVICE_DESK_URL}/${type.replace('SERVICE_DESK_', '').toLowerCase()}/`,
    }));
    /**
     * The app reaches the service desk through the company's server: it sends the address that the server should
     * request. Returns the entry of `addresses` that matches the address, and the values at the address's end. Throws
     * an error if no entry matches.
     */
    const find = (address: string) => {
      const entry = addresses.find(({ url }) => address.startsWith(url));
      if (!entry) throw new HttpError(400, 'Endereço desconhecido');
      try {
        return {
          type: entry.type,
          parts: address.slice(entry.url.length).split('/').map(decodeURIComponent),
        };
      } catch {
        throw new HttpError(400, 'Endereço desconhecido');
      }
    };

    api.get('/serviceDesk/getUrls', () => addresses);
    api.get(
      '/serviceDesk/listCategories',
      { schema: { querystring: Type.Object({ id: Type.Integer({ minimum: 0 }) }) } },
      ({ query }) => listSubcategories(query.id),
    );
    api.get(
      '/system/jsonParse',
      { schema: { querystring: Type.Object({ url: Type.String() }) } },
      ({ user, query }) => {
        const { type, parts } = find(query.url);
        if (!Object.hasOwn(readHandlers, type)) throw new HttpError(400, 'Endereço desconhecido');
        return { result: JSON.stringify(readHandlers[type](user, ...parts)) };
      },
    );
    api.post(
      '/system/jsonParse',
      { schema: { querystring: Type.Object({ url: Type.String(), json: Type.String() }) } },
      ({ user, query }) => {
        const { type } = find(query.url);
        if (!Object.hasOwn(writeHandlers, type)) throw new HttpError(400, 'Endereço desconhecido');
        return writeHandlers[type](user, query.json);
      },
    );
    api.post('/storage/upload/serviceDesk/', async (request) => {
      const file = await files.receiveUpload(request);
      return { ...file, name: file.s3FileName };
    });
  },

  /** Serves the files of tickets: those that users have uploaded, and a generated PDF for each example file. */
  tools: (server, { responses }) => {
    server.get(
      '/media/storage/serviceDesk/:name',
      { schema: { params: Type.Object({ name: Type.String({ pattern: '^\\d+-.' }) }) } },
      ({ params: { name } }, reply) => {
        const [, id, own] = /^(\d+)-(.*)$/s.exec(name) ?? [];
        return reply.redirect(responses.addSignatureToUrl(`/media/files/${id}/${encodeURIComponent(own)}`));
      },
    );
    server.get(
      '/media/desk/file',
      { schema: { querystring: Type.Object({ p: Type.String(), a: Type.String() }) } },
      ({ query }, reply) => {
        const { type, content } = createPdf(`# ${query.a}\n\nArquivo do service desk, pasta ${query.p}.`);
        return reply.type(type).send(content);
      },
    );
  },

  pods: [
    {
      group: 'Trabalho',
      position: 2,
      podType: 'serviceDesk',
      podTypeForMobile: 'ServiceDesk',
      title: 'Central de Serviços',
      icon: 'fa-headset',
    },
  ],
};
