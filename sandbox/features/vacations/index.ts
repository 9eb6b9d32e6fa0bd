import Type from 'typebox';
import type { Feature } from '../../feature.ts';
import { pdf } from '../../office.ts';
import { requestNotices } from '../../request-store.ts';
import { ById, Id, Moment, page, Part } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { noticeTO, receiptTO } from './documents.ts';
import { mayBegin, mayStillCancel, type Vacation, Vacations } from './vacations.ts';

const List = Type.Object({ ...Part('first', 'maxResults'), status: Type.Optional(Type.String()) });
const Start = Type.Object({ dtInicio: Type.Integer() });
/** The app sends more fields, but only these are used. */
const Asked = Type.Object({
  id: Type.Integer({ minimum: 0 }),
  threadId: Type.Optional(Type.Integer()),
  feriasDatas: Type.Array(
    Type.Object({
      dtInicio: Moment,
      dtFim: Moment,
      nroDiasAbono: Type.Integer(),
      paga1aParc13: Type.Boolean(),
    }),
    { minItems: 1, maxItems: 3 },
  ),
});
const Refused = Type.Object({ id: Id, message: Type.String({ minLength: 1 }) });

const documents = {
  aviso: { title: 'Aviso de Férias', read: noticeTO, mark: 'isNoticeAccepted' },
  recibo: { title: 'Recibo de Férias', read: receiptTO, mark: 'isReceiptAccepted' },
} as const;

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const vacations = world.get(Vacations);

    const isOwn = ({ userId }: Vacation, user: Person) => userId === user.id;
    const isLed = ({ userId }: Vacation, user: Person) => {
      const owner = company.findPerson(userId);
      return !!owner && company.findLeader(owner) === user;
    };
    const isAnyones = (vacation: Vacation, user: Person) =>
      company.isManager(user, 'MANAGER_ERP_FERIAS_ALL') && !isOwn(vacation, user);

    for (const [address, isListed] of [
      ['/erp/request/ferias/listRequests', isOwn],
      ['/erp/request/manager/ferias/listRequests', isLed],
      ['/erp/request/manager/ferias/listRequests/all', isAnyones],
    ] as const)
      api.get(address, { schema: { querystring: List } }, ({ user, query }) => {
        const found = vacations.all.filter(
          (vacation) => isListed(vacation, user) && (!query.status || vacation.status === query.status),
        );
        // Managers see the newest request first, employees the latest year.
        if (isListed !== isOwn) found.sort((one, other) => other.createdOn - one.createdOn);
        return page(found, query).map((vacation) => vacations.vacationTO(vacation));
      });
    for (const [address, isCounted, status] of [
      ['/erp/request/ferias/countWaiting', isOwn, 'WAITING_REQUEST'],
      ['/erp/request/manager/ferias/countRequested', isLed, 'REQUESTED'],
    ] as const)
      api.get(
        address,
        ({ user }) =>
          vacations.all.filter((vacation) => vacation.status === status && isCounted(vacation, user)).length,
      );
    api.get('/operation/MANAGER_ERP_FERIAS_ALL/list/users', () =>
      company.toUserTOs(
        company.people
          .filter((person) => company.isManager(person, 'MANAGER_ERP_FERIAS_ALL'))
          .map(({ id }) => id),
      ),
    );

    api.get('/erp/request/ferias/:id', { schema: { params: ById } }, ({ user, params }) =>
      vacations.vacationTO(vacations.find(params.id, user)),
    );
    api.get('/erp/request/ferias/check/dtInicio', { schema: { querystring: Start } }, ({ query }) =>
      mayBegin(query.dtInicio),
    );
    api.get('/erp/request/ferias/canCancel', { schema: { querystring: Start } }, ({ query }) =>
      mayStillCancel(query.dtInicio),
    );
    api.post('/erp/request/ferias/', { schema: { body: Asked } }, ({ user, body }) => {
      const { id, threadId = 0, feriasDatas } = body;
      return vacations.vacationTO(
        id ? vacations.ask(id, user, feriasDatas) : vacations.askAnew(threadId, user, feriasDatas, false),
      );
    });
    api.put(
      '/erp/request/ferias/cancelar/:id',
      { schema: { params: ById, body: Asked } },
      ({ user, params, body }) =>
        vacations.vacationTO(vacations.askAnew(params.id, user, body.feriasDatas, true)),
    );

    api.put('/erp/request/manager/ferias/:id/approved', { schema: { params: ById } }, ({ user, params }) =>
      vacations.vacationTO(vacations.decide(params.id, user, 'APPROVED')),
    );
    api.put('/erp/request/manager/ferias/rejected', { schema: { body: Refused } }, ({ user, body }) =>
      vacations.vacationTO(vacations.decide(body.id, user, 'REJECTED', body.message)),
    );

    for (const [kind, { title, read, mark }] of Object.entries(documents)) {
      const document = (id: number, user: Person) => {
        const { vacation, period } = vacations.period(id, user);
        return { id, ...read(user, vacation, period) };
      };
      api.get(`/erp/users/docs/ferias/:id/${kind}`, { schema: { params: ById } }, ({ user, params }) =>
        document(params.id, user),
      );
      api.put(
        `/erp/request/ferias/data/:id/${kind}/aceitar`,
        { schema: { params: ById } },
        ({ user, params }) => {
          vacations.period(params.id, user).period[mark] = true;
          return {};
        },
      );
      // The PDF contains the server's data. The figures in the request are ignored.
      api.post(
        `/erp/users/docs/ferias/${kind}/generatePdf`,
        { schema: { body: ById } },
        ({ user, body }, reply) => {
          const lines = Object.entries(document(body.id, user)).flatMap(([name, value]) =>
            typeof value === 'string' ? `${name}: ${value}` : [],
          );
          const { type, content } = pdf([`# ${title}`, '', ...lines].join('\n'));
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

  notices: { erpUsersFerias: requestNotices(Vacations, 'erpUsersFerias') },
};
