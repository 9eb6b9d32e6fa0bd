/*
 * Connects the vacation calls of employees, managers and HR with the VacationStore. The handlers
 * choose which vacations a caller gets and which store method runs; the store checks the rules,
 * changes the state and converts the result for the app. An employee requests periods, a manager
 * or HR decides, and after approval the notice and receipt of a period can be read, accepted and
 * printed. A document is addressed by the id of a period, not by that of its vacation.
 */
import Type from 'typebox';
import type { Feature } from '../../feature.ts';
import { createPdf } from '../../office.ts';
import { createLookupForEmployeeRequests } from '../../request-store.ts';
import { getPage, Id, IdParams, PageQuery, Timestamp } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { toVacationNoticeTO, toVacationReceiptTO } from './documents.ts';
import {
  canVacationStartOn,
  isEarlyEnoughToCancelVacation,
  type Vacation,
  VacationStore,
} from './vacations.ts';

const ListQuery = Type.Object({ ...PageQuery('first', 'maxResults'), status: Type.Optional(Type.String()) });
/**
 * A timestamp as a number, unlike the dates in the request body, which the store parses from text.
 */
const StartQuery = Type.Object({ dtInicio: Type.Integer() });
/** The app sends more fields, but only these are used. */
const VacationRequestBody = Type.Object({
  id: Type.Integer({ minimum: 0 }),
  threadId: Type.Optional(Type.Integer()),
  feriasDatas: Type.Array(
    Type.Object({
      dtInicio: Timestamp,
      dtFim: Timestamp,
      nroDiasAbono: Type.Integer(),
      paga1aParc13: Type.Boolean(),
    }),
    { minItems: 1, maxItems: 3 },
  ),
});
const RejectionBody = Type.Object({ id: Id, message: Type.String({ minLength: 1 }) });

/**
 * The mark is the field of Period that records the acceptance. Because of "as const" it keeps its
 * literal type, so period[mark] is known to be a boolean field.
 */
const documents = {
  aviso: { title: 'Aviso de Férias', read: toVacationNoticeTO, mark: 'isNoticeAccepted' },
  recibo: { title: 'Recibo de Férias', read: toVacationReceiptTO, mark: 'isReceiptAccepted' },
} as const;

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const vacations = world.get(VacationStore);

    const isOwn = ({ userId }: Vacation, user: Person) => userId === user.id;
    // Compares person objects by identity, so the user must be the same object that company
    // returns as the manager. A vacation whose owner isn't found belongs to no manager.
    const isManagedBy = ({ userId }: Vacation, user: Person) => {
      const owner = company.findPerson(userId);
      return !!owner && company.findManagerOf(owner) === user;
    };
    // HR people don't get their own vacations here, as they can't decide them either.
    const isVisibleToHr = (vacation: Vacation, user: Person) =>
      company.hasPermission(user, 'MANAGER_ERP_FERIAS_ALL') && !isOwn(vacation, user);

    // The same handler serves three addresses, and only the test for a vacation differs. The
    // functions are also compared by identity below, so the employee's entry must stay isOwn
    // itself and not a wrapper around it.
    for (const [address, isListed] of [
      ['/erp/request/ferias/listRequests', isOwn],
      ['/erp/request/manager/ferias/listRequests', isManagedBy],
      ['/erp/request/manager/ferias/listRequests/all', isVisibleToHr],
    ] as const)
      api.get(address, { schema: { querystring: ListQuery } }, ({ user, query }) => {
        // Without a status in the query, vacations of every status match. The filter makes a new
        // array, so the sorting below doesn't reorder the store's own list.
        const found = vacations.all.filter(
          (vacation) => isListed(vacation, user) && (!query.status || vacation.status === query.status),
        );
        // Managers see the latest request first. In the user's own list, a vacation keeps its place when the user
        // requests it.
        if (isListed !== isOwn) found.sort((one, other) => other.createdOn - one.createdOn);
        return getPage(found, query).map((vacation) => vacations.toVacationTO(vacation));
      });
    // Employees count the vacations that they still have to request, managers the requests that
    // await a decision.
    for (const [address, isCounted, status] of [
      ['/erp/request/ferias/countWaiting', isOwn, 'WAITING_REQUEST'],
      ['/erp/request/manager/ferias/countRequested', isManagedBy, 'REQUESTED'],
    ] as const)
      api.get(
        address,
        ({ user }) =>
          vacations.all.filter((vacation) => vacation.status === status && isCounted(vacation, user)).length,
      );
    api.get('/operation/MANAGER_ERP_FERIAS_ALL/list/users', () =>
      company.toUserTOs(
        company.people
          .filter((person) => company.hasPermission(person, 'MANAGER_ERP_FERIAS_ALL'))
          .map(({ id }) => id),
      ),
    );

    api.get('/erp/request/ferias/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      vacations.toVacationTO(vacations.getContentVisibleTo(params.id, user)),
    );
    api.get('/erp/request/ferias/check/dtInicio', { schema: { querystring: StartQuery } }, ({ query }) =>
      canVacationStartOn(query.dtInicio),
    );
    api.get('/erp/request/ferias/canCancel', { schema: { querystring: StartQuery } }, ({ query }) =>
      isEarlyEnoughToCancelVacation(query.dtInicio),
    );
    api.post('/erp/request/ferias/', { schema: { body: VacationRequestBody } }, ({ user, body }) => {
      // An id other than 0 names a vacation whose periods are requested for the first time. With
      // id 0, threadId names the rejected request that the new one replaces.
      const { id, threadId = 0, feriasDatas } = body;
      return vacations.toVacationTO(
        id
          ? vacations.requestVacationPeriods(id, user, feriasDatas)
          : vacations.requestNewPeriods(threadId, user, feriasDatas, false),
      );
    });
    // The id in the address names the vacation to cancel, and only feriasDatas is used from the
    // body. Cancelling here means replacing: the body must contain at least one new period.
    api.put(
      '/erp/request/ferias/cancelar/:id',
      { schema: { params: IdParams, body: VacationRequestBody } },
      ({ user, params, body }) =>
        vacations.toVacationTO(vacations.requestNewPeriods(params.id, user, body.feriasDatas, true)),
    );

    api.put(
      '/erp/request/manager/ferias/:id/approved',
      { schema: { params: IdParams } },
      ({ user, params }) => vacations.toVacationTO(vacations.decideRequest(params.id, user, 'APPROVED')),
    );
    api.put('/erp/request/manager/ferias/rejected', { schema: { body: RejectionBody } }, ({ user, body }) =>
      vacations.toVacationTO(vacations.decideRequest(body.id, user, 'REJECTED', body.message)),
    );

    // Registers three endpoints for each kind of document. For example,
    // /erp/users/docs/ferias/122/aviso reads the notice for the third period of vacation 12.
    for (const [kind, { title, read, mark }] of Object.entries(documents)) {
      const document = (id: number, user: Person) => {
        // The lookup covers only the user's own requests, so the user is also the owner whose data
        // the document needs.
        const { vacation, period } = vacations.getApprovedVacationPeriod(id, user);
        return { id, ...read(user, vacation, period) };
      };
      api.get(`/erp/users/docs/ferias/:id/${kind}`, { schema: { params: IdParams } }, ({ user, params }) =>
        document(params.id, user),
      );
      api.put(
        `/erp/request/ferias/data/:id/${kind}/aceitar`,
        { schema: { params: IdParams } },
        ({ user, params }) => {
          // The next reading of the document reports this flag in its aceitouTermos field.
          // Accepting twice has the same result as accepting once.
          vacations.getApprovedVacationPeriod(params.id, user).period[mark] = true;
          return {};
        },
      );
      // The PDF contains the server's data. The figures in the request are ignored.
      api.post(
        `/erp/users/docs/ferias/${kind}/generatePdf`,
        { schema: { body: IdParams } },
        ({ user, body }, reply) => {
          // Only text fields become lines. Numbers, booleans and the list of earnings and
          // deductions are left out.
          const lines = Object.entries(document(body.id, user)).flatMap(([name, value]) =>
            typeof value === 'string' ? `${name}: ${value}` : [],
          );
          const { type, content } = createPdf([`# ${title}`, '', ...lines].join('\n'));
          return reply.type(type).send(content);
        },
      );
    }
  },

  pods: [
    {
      group: 'RH',
      podType: 'vacations',
      podTypeForMobile: 'Vacations',
      title: 'Férias',
      icon: 'fa-plane',
    },
  ],

  notices: { erpUsersFerias: createLookupForEmployeeRequests(VacationStore, 'erpUsersFerias') },
};
