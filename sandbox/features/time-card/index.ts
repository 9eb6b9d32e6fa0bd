import Type from 'typebox';
import { toIsoDateInCompanyTime } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { createLookupForEmployeeRequests } from '../../request-store.ts';
import { getPage, Id, IdParams, Nullable, PageQuery, StoredFile, Timestamp } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { TimeCardStore } from './days.ts';
import { type AddedPunch, type ExcusedTime, excusedTimeReasons, TimeCardRequestStore } from './requests.ts';
import { schedules, WorkingHoursStore } from './schedules.ts';
import { registerTimeCardTeamEndpoints } from './team.ts';

const MonthText = Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\d$' });
const userIdField = { idUser: Type.Optional(Id) };
const PunchOrder = Type.Enum(['1', '2']);
const RequiredReason = Type.String({ minLength: 1 });

const NewAllowanceBody = Type.Object({
  type: Type.Enum(['FALTA', 'ATRASO']),
  motivoId: Id,
  requestStartDate: Timestamp,
  requestEndDate: Timestamp,
  abonoHour: Nullable(Type.String({ pattern: '^\\d\\d$' })),
  abonoMin: Nullable(Type.String({ pattern: '^[0-5]\\d$' })),
  comment: Type.String({ minLength: 1, maxLength: 500 }),
  attachments: Type.Array(StoredFile),
  descontarEm: Nullable(Type.Enum(['FOLHA_PAG', 'BANCO_HORAS'])),
});
const NewPunchBody = Type.Object({
  userId: Id,
  userManagerId: Type.Integer(),
  dataBatida: Timestamp,
  ordemBatida: PunchOrder,
  horaBatida: Type.String({ pattern: '^([01]\\d|2[0-3])$' }),
  minutoBatida: Type.String({ pattern: '^[0-5]\\d$' }),
});
const NewHoursBody = Type.Object({
  id: Type.Integer(),
  userId: Id,
  userManagerId: Type.Integer(),
  gradeHorarioId: Id,
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const days = world.get(TimeCardStore);
    const requests = world.get(TimeCardRequestStore);
    const hours = world.get(WorkingHoursStore);
    registerTimeCardTeamEndpoints(api, world);

    /** Throws an error unless the id belongs to the user or to a person whom the user manages. */
    const getUserOrTeamMember = (user: Person, id = user.id): Person => {
      const person = company.findPerson(id);
      if (person && (person === user || company.findManagerOf(person) === user)) return person;
      throw new HttpError(403, 'Sem permissão');
    };
    /** Throws an error unless the id belongs to a person whom the user manages. */
    const getTeamMember = (user: Person, id: number): Person => {
      const person = getUserOrTeamMember(user, id);
      if (person === user) throw new HttpError(403, 'Sem permissão');
      return person;
    };
    /**
     * Returns whether the request makes sense on that day: the time card lacks the punch that should be added, or the
     * person has missed the working time that should be excused.
     */
    const fillsGap = (person: Person, asked: ExcusedTime | AddedPunch): boolean => {
      if (asked.day > toIsoDateInCompanyTime()) return false;
      const { clockIn1, clockOut1, falta, atraso = '' } = days.getTimeCardDay(person, asked.day);
      if (asked.kind === 'ALTERAR_BATIDA')
        return asked.order === '1'
          ? !clockIn1 && !!clockOut1 && asked.time < clockOut1
          : !clockOut1 && !!clockIn1 && asked.time > clockIn1;
      if (asked.type === 'FALTA') return !!falta && falta !== '00:00';
      return !!asked.time && !!atraso && asked.time > '00:00' && asked.time <= atraso;
    };
    const requireNoOtherRequest = (person: Person, asked: ExcusedTime | AddedPunch) => {
      if (!days.isMonthOpenForRequests(asked.day))
        throw new HttpError(409, 'As solicitações para o período estão encerradas');
      if (!requests.hasNoOtherRequest(person.id, asked))
        throw new HttpError(409, 'Já existe uma solicitação para esta data');
      if (!fillsGap(person, asked))
        throw new HttpError(400, 'A solicitação não corresponde ao ponto deste dia');
    };

    api.get(
      '/timeCard/availableMonths',
      { schema: { querystring: Type.Object(userIdField) } },
      ({ user, query }) => {
        getUserOrTeamMember(user, query.idUser);
        return days.listMonths();
      },
    );
    api.get(
      '/timeCard/list',
      { schema: { querystring: Type.Object({ date: MonthText, ...userIdField }) } },
      ({ user, query }) => days.listDays(getUserOrTeamMember(user, query.idUser), query.date),
    );
    api.get(
      '/timeCard/limitDate/canRequest',
      { schema: { querystring: Type.Object({ date: MonthText }) } },
      ({ query }) => days.isMonthOpenForRequests(query.date),
    );

    // These calls list and count requests about time cards: the user's own ones, or those that the user can decide.
    const List = Type.Object({
      ...PageQuery('first', 'maxResults'),
      status: Type.Optional(Type.String()),
      userId: Type.Optional(Type.Integer()),
      userManagerId: Type.Optional(Type.Integer()),
    });
    const listDecidable = (user: Person) =>
      requests.all.filter((request) => requests.canDecideRequest(user, request));
    api.get('/timeCard/wrapper/listManagerRequests', { schema: { querystring: List } }, ({ user, query }) => {
      const found = (query.userManagerId ? listDecidable(user) : requests.listRequestsOf(user))
        .map((request) => requests.toRequestListRow(request))
        .filter(({ statusString }) => !query.status || statusString === query.status);
      return { data: { list: getPage(found, query) } };
    });
    const countOpen = (found: { status: string }[]) =>
      found.filter(({ status }) => status === 'REQUESTED').length;
    api.get('/timeCard/wrapper/countMyRequests', ({ user }) => countOpen(requests.listRequestsOf(user)));
    api.get('/timeCard/wrapper/countManagerRequests', ({ user }) => countOpen(listDecidable(user)));

    // These calls are for requests to excuse missed working time (abono).
    api.get('/timeCard/timeCardAbonoMotivo', () => excusedTimeReasons);
    const Free = Type.Object({ type: Type.Enum(['FALTA', 'ATRASO']), date: Type.Integer() });
    api.get(
      '/timeCard/canRequestAbono/:id',
      { schema: { params: IdParams, querystring: Free } },
      ({ user, params, query: { type, date } }) =>
        requests.hasNoOtherRequest(getUserOrTeamMember(user, params.id).id, {
          kind: 'TIMECARD_ABONO',
          type,
          day: toIsoDateInCompanyTime(date),
        }),
    );
    const addAllowance = (owner: Person, body: Type.Static<typeof NewAllowanceBody>, by: Person) => {
      const reason = excusedTimeReasons.find(({ id }) => id === body.motivoId);
      if (!reason || (reason.requeredAttachments && !body.attachments.length))
        throw new HttpError(400, 'Falta um comprovante');
      if (by !== owner && !body.descontarEm) throw new HttpError(400, 'Falta onde descontar o abono');
      const asked: ExcusedTime = {
        kind: 'TIMECARD_ABONO',
        day: toIsoDateInCompanyTime(Date.parse(body.requestStartDate)),
        type: body.type,
        motivoId: body.motivoId,
        time:
          body.type === 'ATRASO' && body.abonoHour && body.abonoMin
            ? `${body.abonoHour}:${body.abonoMin}`
            : undefined,
        comment: body.comment,
        attachments: body.attachments,
      };
      requireNoOtherRequest(owner, asked);
      return requests.toExcusedTimeRequestTO(requests.addRequest(owner, asked, by) as never);
    };
    api.post('/timeCard/insertTimeCardAbono', { schema: { body: NewAllowanceBody } }, ({ user, body }) =>
      addAllowance(user, body, user),
    );
    api.post(
      '/timeCard/insertTimeCardAbono/user/:id',
      { schema: { params: IdParams, body: NewAllowanceBody } },
      ({ user, params, body }) => addAllowance(getTeamMember(user, params.id), body, user),
    );
    api.get('/timeCard/abono/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      requests.toExcusedTimeRequestTO(requests.get(params.id, user, 'TIMECARD_ABONO')),
    );
    const Decision = Type.Object({ status: Type.Enum(['ACCEPTED', 'DECLINED']), abonoId: Id });
    api.post(
      '/timeCard/status',
      { schema: { querystring: Decision, body: Type.Object({ commentDecline: Nullable(Type.String()) }) } },
      ({ user, query: { status, abonoId }, body }) => {
        requests.get(abonoId, user, 'TIMECARD_ABONO');
        requests.decideRequest(
          abonoId,
          user,
          status === 'ACCEPTED' ? 'APPROVED' : 'REJECTED',
          body.commentDecline ?? undefined,
        );
        return {};
      },
    );

    // These calls are for requests to add a missing punch (batida).
    api.get(
      '/timeCard/batida/alteracao/podeSolicitar',
      { schema: { querystring: Type.Object({ userId: Id, date: Type.Integer(), ordem: PunchOrder }) } },
      ({ user, query }) =>
        requests.hasNoOtherRequest(getUserOrTeamMember(user, query.userId).id, {
          kind: 'ALTERAR_BATIDA',
          day: toIsoDateInCompanyTime(query.date),
          order: query.ordem,
        }),
    );
    const addPunch = (owner: Person, body: Type.Static<typeof NewPunchBody>, by: Person) => {
      const asked: AddedPunch = {
        kind: 'ALTERAR_BATIDA',
        day: toIsoDateInCompanyTime(Date.parse(body.dataBatida)),
        order: body.ordemBatida,
        time: `${body.horaBatida}:${body.minutoBatida}`,
      };
      requireNoOtherRequest(owner, asked);
      return requests.toAddedPunchRequestTO(requests.addRequest(owner, asked, by) as never);
    };
    api.post('/timeCard/batida/alteracao/', { schema: { body: NewPunchBody } }, ({ user, body }) =>
      addPunch(user, body, user),
    );
    api.post('/timeCard/batida/alteracao/byManager/', { schema: { body: NewPunchBody } }, ({ user, body }) =>
      addPunch(getTeamMember(user, body.userId), body, user),
    );
    api.get('/timeCard/batida/alteracao/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      requests.toAddedPunchRequestTO(requests.get(params.id, user, 'ALTERAR_BATIDA')),
    );

    // These calls are for requests to change a person's working hours (grade de horário).
    api.get('/timeCard/gradeHorario/user/:id', { schema: { params: IdParams } }, ({ user, params }) => ({
      id: params.id,
      gradeHorario: hours.getWorkingHours(getUserOrTeamMember(user, params.id)),
    }));
    const canAsk = (person: Person) =>
      !requests
        .listRequestsOf(person)
        .some(({ kind, status }) => kind === 'GRADE_HORARIO' && status === 'REQUESTED');
    api.get(
      '/timeCard/gradeHorario/canRequest/user/:id',
      { schema: { params: IdParams } },
      ({ user, params }) => canAsk(getUserOrTeamMember(user, params.id)),
    );
    api.get('/timeCard/gradeHorario/list/:id', { schema: { params: IdParams } }, () => schedules);
    const addHours = (owner: Person, id: number, by: Person) => {
      if (!canAsk(owner)) throw new HttpError(409, 'Já existe uma solicitação pendente');
      return requests.toWorkingHoursRequestTO(
        requests.addRequest(
          owner,
          { kind: 'GRADE_HORARIO', schedule: requests.getWorkingHoursById(id) },
          by,
        ) as never,
      );
    };
    api.post('/timeCard/gradeHorario/user/', { schema: { body: NewHoursBody } }, ({ user, body }) =>
      addHours(user, body.gradeHorarioId, user),
    );
    api.post('/timeCard/gradeHorario/user/byManager/', { schema: { body: NewHoursBody } }, ({ user, body }) =>
      addHours(getTeamMember(user, body.userId), body.gradeHorarioId, user),
    );
    api.get('/timeCard/gradeHorario/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      requests.toWorkingHoursRequestTO(requests.get(params.id, user, 'GRADE_HORARIO')),
    );

    // These calls approve, reject and cancel requests.
    for (const [address, kind] of [
      ['/timeCard/batida/alteracao', 'ALTERAR_BATIDA'],
      ['/timeCard/gradeHorario', 'GRADE_HORARIO'],
    ] as const) {
      api.put(`${address}/aprovar/:id`, { schema: { params: IdParams } }, ({ user, params }) => {
        requests.get(params.id, user, kind);
        requests.decideRequest(params.id, user, 'APPROVED');
        return {};
      });
      api.put(
        `${address}/rejeitar`,
        { schema: { body: Type.Object({ id: Id, message: RequiredReason }) } },
        ({ user, body }) => {
          requests.get(body.id, user, kind);
          requests.decideRequest(body.id, user, 'REJECTED', body.message);
          return {};
        },
      );
    }
    for (const [address, kind] of [
      ['/timeCard/deleteAbono', 'TIMECARD_ABONO'],
      ['/timeCard/batida/alteracao/cancelar', 'ALTERAR_BATIDA'],
      ['/timeCard/gradeHorario/user', 'GRADE_HORARIO'],
    ] as const)
      api.delete(`${address}/:id`, { schema: { params: IdParams } }, ({ user, params }) => {
        requests.get(params.id, user, kind);
        requests.withdrawRequest(params.id, user);
        return {};
      });
  },

  pods: [
    { group: 'RH', podType: 'timeCard', podTypeForMobile: 'TimeCard', title: 'Ponto', icon: 'fa-clock' },
  ],

  notices: {
    timeCard: createLookupForEmployeeRequests(TimeCardRequestStore, 'timeCard'),
    batidaAlteracao: createLookupForEmployeeRequests(TimeCardRequestStore, 'batidaAlteracao'),
    gradeHorario: createLookupForEmployeeRequests(TimeCardRequestStore, 'gradeHorario'),
  },
};
