import Type from 'typebox';
import type { FileTO } from '../../../src/records/records.ts';
import type { ChangeRequestTO } from '../../../src/shared/change-request/records.ts';
import type { Feature } from '../../feature.ts';
import { requestNotices } from '../../request-store.ts';
import { ById, Id, Search, StoredFile } from '../../schemas.ts';
import { toSearchText } from '../../seed/people.ts';
import { cities } from './cities.ts';
import { answerDependents } from './dependents.ts';
import { HrDesk, type HrRequest } from './desk.ts';
import { recordFields, type RecordKind, recordsOf } from './records.ts';

/** The name of each record in lists. */
const names: Record<RecordKind, string> = {
  dadosPessoais: 'Dados Pessoais',
  endereco: 'Endereço',
  rg: 'RG',
  cnh: 'CNH',
  ctps: 'CTPS',
  tituloEleitor: 'Titulo de Eleitor',
  passaporte: 'Passaporte',
};

const Receipts = Type.Array(StoredFile, { minItems: 1 });

export const feature: Feature = {
  calls: (api, world) => {
    const desk = world.get(HrDesk);
    answerDependents(api, world);

    api.get('/system/states/abbreviation', () =>
      'AC AL AM AP BA CE DF ES GO MA MG MS MT PA PB PE PI PR RJ RN RO RR RS SC SE SP TO'.split(' '),
    );
    api.get('/system/cities', { schema: { querystring: Search } }, ({ query }) => {
      const text = toSearchText(query.text ?? '').trim();
      return cities.filter((name) => text && toSearchText(name).includes(text)).map((name) => ({ name }));
    });

    const List = Type.Object({ listType: Type.Enum(['USER_PROFILE', 'USER_REQUESTS', 'USER_BENEFITS']) });
    api.get('/erp/users/list', { schema: { querystring: List } }, ({ user, query }) => ({
      data: {
        list: desk
          .listFor(user)
          .filter(({ list }) => list === query.listType)
          .map(({ id, tipoString, status, createdOn }) => ({
            id,
            tipoString,
            statusString: status,
            createdOn,
          })),
      },
    }));

    for (const kind of Object.keys(names) as RecordKind[]) {
      const base = `/erp/users/${kind}`;
      const receipts = kind === 'passaporte' ? 'receipts' : 'files';
      const Asked = Type.Object({ ...recordFields[kind], [receipts]: Receipts });
      const isOfKind = (request: HrRequest) => request.kind === kind;
      const requestTO = (request: HrRequest): ChangeRequestTO => {
        const { files, ...record } = desk.requestTO(request);
        return { ...record, [receipts]: files };
      };

      api.get(base, ({ user }) => {
        // The form shows a rejected request again, so that the user can correct it.
        const last = desk
          .listFor(user)
          .find((request) => isOfKind(request) && request.status !== 'CANCELLED');
        if (last?.status === 'REJECTED') return requestTO(last);
        const record = recordsOf(user)[kind];
        return record ? { ...record, id: user.id } : null;
      });
      api.get(`${base}/waiting`, ({ user }) => {
        const request = desk.pending(user, isOfKind);
        return request ? requestTO(request) : null;
      });
      api.get(`${base}/request/:id`, { schema: { params: ById } }, ({ user, params }) =>
        requestTO(desk.own(params.id, user, isOfKind)),
      );
      api.post(`${base}/`, { schema: { body: Asked } }, ({ user, body }) => {
        const { [receipts]: files, ...record } = body as Record<string, FileTO[]>;
        desk.ask(user, { list: 'USER_PROFILE', kind, tipoString: names[kind], values: { ...record, files } });
        return {};
      });
      api.post(`${base}/delete`, { schema: { body: ById } }, ({ user, body }) => {
        desk.withdraw(desk.own(body.id, user, isOfKind).id, user);
        return {};
      });
    }
  },

  /** Decides a request by hand. The lists return its id. */
  tools: (server, world) => {
    const Decision = Type.Object({
      id: Id,
      status: Type.Enum([
        'APPROVED',
        'REJECTED',
        'CANCELLED',
        'INPROGRESS',
        'FINISHED',
        'WAITING_USER',
        'IN_URN',
      ]),
      message: Type.Optional(Type.String()),
    });
    server.post('/sandbox/hr', { schema: { body: Decision } }, ({ body }) => {
      const desk = world.get(HrDesk);
      desk.notifyOwner(desk.decide(body.id, desk.officer, body.status, body.message));
      return {};
    });
  },

  pods: [
    {
      group: 'RH',
      place: 1,
      podType: 'erpUserProfileRequests',
      podTypeForMobile: 'ErpUserProfileRequests',
      title: 'Meus Dados no RH',
      icon: 'fa-id-card',
    },
  ],

  notices: {
    erpUsersEndereco: requestNotices(HrDesk, 'erpUsersEndereco'),
    erpRequestCracha: requestNotices(HrDesk, 'erpRequestCracha'),
    erpRequestPlanoDeSaude: requestNotices(HrDesk, 'erpRequestPlanoDeSaude'),
  },
};
