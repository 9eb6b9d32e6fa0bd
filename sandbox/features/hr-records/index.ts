import Type from 'typebox';
import type { FileTO } from '../../../src/records/records.ts';
import type { ChangeRequestTO } from '../../../src/shared/change-request/records.ts';
import type { Feature } from '../../feature.ts';
import { createLookupForEmployeeRequests } from '../../request-store.ts';
import { Id, IdParams, SearchQuery, StoredFile } from '../../schemas.ts';
import { toLowerCaseWithoutAccents } from '../../seed/people.ts';
import { cities } from './cities.ts';
import { registerDependentEndpoints } from './dependents.ts';
import { type HrRequest, HrRequestStore } from './desk.ts';
import { getHrRecords, recordFields, type RecordKind } from './records.ts';

/** The name of each kind of record in the user's list of requests. */
const recordNames: Record<RecordKind, string> = {
  dadosPessoais: 'Dados Pessoais',
  endereco: 'Endereço',
  rg: 'RG',
  cnh: 'CNH',
  ctps: 'CTPS',
  tituloEleitor: 'Titulo de Eleitor',
  passaporte: 'Passaporte',
};

const RequiredReceipts = Type.Array(StoredFile, { minItems: 1 });

export const feature: Feature = {
  calls: (api, world) => {
    const desk = world.get(HrRequestStore);
    registerDependentEndpoints(api, world);

    api.get('/system/states/abbreviation', () =>
      'AC AL AM AP BA CE DF ES GO MA MG MS MT PA PB PE PI PR RJ RN RO RR RS SC SE SP TO'.split(' '),
    );
    api.get('/system/cities', { schema: { querystring: SearchQuery } }, ({ query }) => {
      const text = toLowerCaseWithoutAccents(query.text ?? '').trim();
      return cities
        .filter((name) => text && toLowerCaseWithoutAccents(name).includes(text))
        .map((name) => ({ name }));
    });

    const List = Type.Object({ listType: Type.Enum(['USER_PROFILE', 'USER_REQUESTS', 'USER_BENEFITS']) });
    api.get('/erp/users/list', { schema: { querystring: List } }, ({ user, query }) => ({
      data: {
        list: desk
          .listRequestsOf(user)
          .filter(({ list }) => list === query.listType)
          .map(({ id, tipoString, status, createdOn }) => ({
            id,
            tipoString,
            statusString: status,
            createdOn,
          })),
      },
    }));

    for (const kind of Object.keys(recordNames) as RecordKind[]) {
      const base = `/erp/users/${kind}`;
      const receipts = kind === 'passaporte' ? 'receipts' : 'files';
      const Asked = Type.Object({ ...recordFields[kind], [receipts]: RequiredReceipts });
      const isOfKind = (request: HrRequest) => request.kind === kind;
      const requestTO = (request: HrRequest): ChangeRequestTO => {
        const { files, ...record } = desk.toChangeRequestTO(request);
        return { ...record, [receipts]: files };
      };

      api.get(base, ({ user }) => {
        // The form shows a rejected request again, so that the user can correct it.
        const last = desk
          .listRequestsOf(user)
          .find((request) => isOfKind(request) && request.status !== 'CANCELLED');
        if (last?.status === 'REJECTED') return requestTO(last);
        const record = getHrRecords(user)[kind];
        return record ? { ...record, id: user.id } : null;
      });
      api.get(`${base}/waiting`, ({ user }) => {
        const request = desk.findOpenRequest(user, isOfKind);
        return request ? requestTO(request) : null;
      });
      api.get(`${base}/request/:id`, { schema: { params: IdParams } }, ({ user, params }) =>
        requestTO(desk.getOwnRequest(params.id, user, isOfKind)),
      );
      api.post(`${base}/`, { schema: { body: Asked } }, ({ user, body }) => {
        const { [receipts]: files, ...record } = body as Record<string, FileTO[]>;
        desk.addRequest(user, {
          list: 'USER_PROFILE',
          kind,
          tipoString: recordNames[kind],
          values: { ...record, files },
        });
        return {};
      });
      api.post(`${base}/delete`, { schema: { body: IdParams } }, ({ user, body }) => {
        desk.withdrawRequest(desk.getOwnRequest(body.id, user, isOfKind).id, user);
        return {};
      });
    }
  },

  /**
   * Lets developers approve or reject a request to HR, because the app has no page for this. The response to
   * "/erp/users/list" contains the ids of the user's requests.
   */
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
      const desk = world.get(HrRequestStore);
      desk.notifyRequesterOfDecision(desk.decideRequest(body.id, desk.officer, body.status, body.message));
      return {};
    });
  },

  pods: [
    {
      group: 'RH',
      position: 1,
      podType: 'erpUserProfileRequests',
      podTypeForMobile: 'ErpUserProfileRequests',
      title: 'Meus Dados no RH',
      icon: 'fa-id-card',
    },
  ],

  notices: {
    erpUsersEndereco: createLookupForEmployeeRequests(HrRequestStore, 'erpUsersEndereco'),
    erpRequestCracha: createLookupForEmployeeRequests(HrRequestStore, 'erpRequestCracha'),
    erpRequestPlanoDeSaude: createLookupForEmployeeRequests(HrRequestStore, 'erpRequestPlanoDeSaude'),
  },
};
