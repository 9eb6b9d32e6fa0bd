import Type from 'typebox';
import { toDay } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { requestNotices } from '../../request-store.ts';
import { ById, Id, Maybe, Moment, page, Part, StoredFile } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { PunchDays } from './days.ts';
import { type Allowance, type Punch, reasons, TimeCardRequests } from './requests.ts';
import { schedules, WorkingHours } from './schedules.ts';
import { teamCalls } from './team.ts';

const Month = Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\d$' });
const Whose = { idUser: Type.Optional(Id) };
const Order = Type.Enum(['1', '2']);
const Reason = Type.String({ minLength: 1 });

const NewAllowance = Type.Object({
  type: Type.Enum(['FALTA', 'ATRASO']),
  motivoId: Id,
  requestStartDate: Moment,
  requestEndDate: Moment,
  abonoHour: Maybe(Type.String({ pattern: '^\\d\\d$' })),
  abonoMin: Maybe(Type.String({ pattern: '^[0-5]\\d$' })),
  comment: Type.String({ minLength: 1, maxLength: 500 }),
  attachments: Type.Array(StoredFile),
  descontarEm: Maybe(Type.Enum(['FOLHA_PAG', 'BANCO_HORAS'])),
});
const NewPunch = Type.Object({
  userId: Id,
  userManagerId: Type.Integer(),
  dataBatida: Moment,
  ordemBatida: Order,
  horaBatida: Type.String({ pattern: '^([01]\\d|2[0-3])$' }),
  minutoBatida: Type.String({ pattern: '^[0-5]\\d$' }),
});
const NewHours = Type.Object({
  id: Type.Integer(),
  userId: Id,
  userManagerId: Type.Integer(),
  gradeHorarioId: Id,
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const days = world.get(PunchDays);
    const requests = world.get(TimeCardRequests);
    const hours = world.get(WorkingHours);
    teamCalls(api, world);

    /** Returns the user, or a person of the user's own teams. */
    const subject = (user: Person, id = user.id): Person => {
      const person = company.findPerson(id);
      if (person && (person === user || company.findLeader(person) === user)) return person;
      throw new HttpError(403, 'Sem permissão');
    };
    /** Returns a person of the user's own teams. */
    const member = (user: Person, id: number): Person => {
      const person = subject(user, id);
      if (person === user) throw new HttpError(403, 'Sem permissão');
      return person;
    };
    /** Returns whether the day lacks something, and the request would fill the gap. */
    const isRight = (person: Person, asked: Allowance | Punch): boolean => {
      if (asked.day > toDay()) return false;
      const { clockIn1, clockOut1, falta, atraso = '' } = days.day(person, asked.day);
      if (asked.kind === 'ALTERAR_BATIDA')
        return asked.order === '1'
          ? !clockIn1 && !!clockOut1 && asked.time < clockOut1
          : !clockOut1 && !!clockIn1 && asked.time > clockIn1;
      if (asked.type === 'FALTA') return !!falta && falta !== '00:00';
      return !!asked.time && !!atraso && asked.time > '00:00' && asked.time <= atraso;
    };
    const requireFree = (person: Person, asked: Allowance | Punch) => {
      if (!days.isOpen(asked.day))
        throw new HttpError(409, 'As solicitações para o período estão encerradas');
      if (!requests.isFree(person.id, asked))
        throw new HttpError(409, 'Já existe uma solicitação para esta data');
      if (!isRight(person, asked))
        throw new HttpError(400, 'A solicitação não corresponde ao ponto deste dia');
    };

    api.get(
      '/timeCard/availableMonths',
      { schema: { querystring: Type.Object(Whose) } },
      ({ user, query }) => {
        subject(user, query.idUser);
        return days.months();
      },
    );
    api.get(
      '/timeCard/list',
      { schema: { querystring: Type.Object({ date: Month, ...Whose }) } },
      ({ user, query }) => days.list(subject(user, query.idUser), query.date),
    );
    api.get(
      '/timeCard/limitDate/canRequest',
      { schema: { querystring: Type.Object({ date: Month }) } },
      ({ query }) => days.isOpen(query.date),
    );

    // Lists and numbers of requests
    const List = Type.Object({
      ...Part('first', 'maxResults'),
      status: Type.Optional(Type.String()),
      userId: Type.Optional(Type.Integer()),
      userManagerId: Type.Optional(Type.Integer()),
    });
    const managed = (user: Person) => requests.all.filter((request) => requests.canDecide(user, request));
    api.get('/timeCard/wrapper/listManagerRequests', { schema: { querystring: List } }, ({ user, query }) => {
      const found = (query.userManagerId ? managed(user) : requests.listFor(user))
        .map((request) => requests.row(request))
        .filter(({ statusString }) => !query.status || statusString === query.status);
      return { data: { list: page(found, query) } };
    });
    const waiting = (found: { status: string }[]) =>
      found.filter(({ status }) => status === 'REQUESTED').length;
    api.get('/timeCard/wrapper/countMyRequests', ({ user }) => waiting(requests.listFor(user)));
    api.get('/timeCard/wrapper/countManagerRequests', ({ user }) => waiting(managed(user)));

    // Allowances (abonos)
    api.get('/timeCard/timeCardAbonoMotivo', () => reasons);
    const Free = Type.Object({ type: Type.Enum(['FALTA', 'ATRASO']), date: Type.Integer() });
    api.get(
      '/timeCard/canRequestAbono/:id',
      { schema: { params: ById, querystring: Free } },
      ({ user, params, query: { type, date } }) =>
        requests.isFree(subject(user, params.id).id, {
          kind: 'TIMECARD_ABONO',
          type,
          day: toDay(date),
        }),
    );
    const addAllowance = (owner: Person, body: Type.Static<typeof NewAllowance>, by: Person) => {
      const reason = reasons.find(({ id }) => id === body.motivoId);
      if (!reason || (reason.requeredAttachments && !body.attachments.length))
        throw new HttpError(400, 'Falta um comprovante');
      if (by !== owner && !body.descontarEm) throw new HttpError(400, 'Falta onde descontar o abono');
      const asked: Allowance = {
        kind: 'TIMECARD_ABONO',
        day: toDay(Date.parse(body.requestStartDate)),
        type: body.type,
        motivoId: body.motivoId,
        time:
          body.type === 'ATRASO' && body.abonoHour && body.abonoMin
            ? `${body.abonoHour}:${body.abonoMin}`
            : undefined,
        comment: body.comment,
        attachments: body.attachments,
      };
      requireFree(owner, asked);
      return requests.allowanceTO(requests.ask(owner, asked, by) as never);
    };
    api.post('/timeCard/insertTimeCardAbono', { schema: { body: NewAllowance } }, ({ user, body }) =>
      addAllowance(user, body, user),
    );
    api.post(
      '/timeCard/insertTimeCardAbono/user/:id',
      { schema: { params: ById, body: NewAllowance } },
      ({ user, params, body }) => addAllowance(member(user, params.id), body, user),
    );
    api.get('/timeCard/abono/:id', { schema: { params: ById } }, ({ user, params }) =>
      requests.allowanceTO(requests.get(params.id, user, 'TIMECARD_ABONO')),
    );
    const Decision = Type.Object({ status: Type.Enum(['ACCEPTED', 'DECLINED']), abonoId: Id });
    api.post(
      '/timeCard/status',
      { schema: { querystring: Decision, body: Type.Object({ commentDecline: Maybe(Type.String()) }) } },
      ({ user, query: { status, abonoId }, body }) => {
        requests.get(abonoId, user, 'TIMECARD_ABONO');
        requests.decide(
          abonoId,
          user,
          status === 'ACCEPTED' ? 'APPROVED' : 'REJECTED',
          body.commentDecline ?? undefined,
        );
        return {};
      },
    );

    // Missing punches (batidas)
    api.get(
      '/timeCard/batida/alteracao/podeSolicitar',
      { schema: { querystring: Type.Object({ userId: Id, date: Type.Integer(), ordem: Order }) } },
      ({ user, query }) =>
        requests.isFree(subject(user, query.userId).id, {
          kind: 'ALTERAR_BATIDA',
          day: toDay(query.date),
          order: query.ordem,
        }),
    );
    const addPunch = (owner: Person, body: Type.Static<typeof NewPunch>, by: Person) => {
      const asked: Punch = {
        kind: 'ALTERAR_BATIDA',
        day: toDay(Date.parse(body.dataBatida)),
        order: body.ordemBatida,
        time: `${body.horaBatida}:${body.minutoBatida}`,
      };
      requireFree(owner, asked);
      return requests.punchTO(requests.ask(owner, asked, by) as never);
    };
    api.post('/timeCard/batida/alteracao/', { schema: { body: NewPunch } }, ({ user, body }) =>
      addPunch(user, body, user),
    );
    api.post('/timeCard/batida/alteracao/byManager/', { schema: { body: NewPunch } }, ({ user, body }) =>
      addPunch(member(user, body.userId), body, user),
    );
    api.get('/timeCard/batida/alteracao/:id', { schema: { params: ById } }, ({ user, params }) =>
      requests.punchTO(requests.get(params.id, user, 'ALTERAR_BATIDA')),
    );

    // Working hours
    api.get('/timeCard/gradeHorario/user/:id', { schema: { params: ById } }, ({ user, params }) => ({
      id: params.id,
      gradeHorario: hours.of(subject(user, params.id)),
    }));
    const canAsk = (person: Person) =>
      !requests
        .listFor(person)
        .some(({ kind, status }) => kind === 'GRADE_HORARIO' && status === 'REQUESTED');
    api.get('/timeCard/gradeHorario/canRequest/user/:id', { schema: { params: ById } }, ({ user, params }) =>
      canAsk(subject(user, params.id)),
    );
    api.get('/timeCard/gradeHorario/list/:id', { schema: { params: ById } }, () => schedules);
    const addHours = (owner: Person, id: number, by: Person) => {
      if (!canAsk(owner)) throw new HttpError(409, 'Já existe uma solicitação pendente');
      return requests.hoursTO(
        requests.ask(owner, { kind: 'GRADE_HORARIO', schedule: requests.schedule(id) }, by) as never,
      );
    };
    api.post('/timeCard/gradeHorario/user/', { schema: { body: NewHours } }, ({ user, body }) =>
      addHours(user, body.gradeHorarioId, user),
    );
    api.post('/timeCard/gradeHorario/user/byManager/', { schema: { body: NewHours } }, ({ user, body }) =>
      addHours(member(user, body.userId), body.gradeHorarioId, user),
    );
    api.get('/timeCard/gradeHorario/:id', { schema: { params: ById } }, ({ user, params }) =>
      requests.hoursTO(requests.get(params.id, user, 'GRADE_HORARIO')),
    );

    // Decisions about missing punches and working hours, and cancelled requests
    for (const [address, kind] of [
      ['/timeCard/batida/alteracao', 'ALTERAR_BATIDA'],
      ['/timeCard/gradeHorario', 'GRADE_HORARIO'],
    ] as const) {
      api.put(`${address}/aprovar/:id`, { schema: { params: ById } }, ({ user, params }) => {
        requests.get(params.id, user, kind);
        requests.decide(params.id, user, 'APPROVED');
        return {};
      });
      api.put(
        `${address}/rejeitar`,
        { schema: { body: Type.Object({ id: Id, message: Reason }) } },
        ({ user, body }) => {
          requests.get(body.id, user, kind);
          requests.decide(body.id, user, 'REJECTED', body.message);
          return {};
        },
      );
    }
    for (const [address, kind] of [
      ['/timeCard/deleteAbono', 'TIMECARD_ABONO'],
      ['/timeCard/batida/alteracao/cancelar', 'ALTERAR_BATIDA'],
      ['/timeCard/gradeHorario/user', 'GRADE_HORARIO'],
    ] as const)
      api.delete(`${address}/:id`, { schema: { params: ById } }, ({ user, params }) => {
        requests.get(params.id, user, kind);
        requests.withdraw(params.id, user);
        return {};
      });
  },

  pods: [
    { group: 'RH', podType: 'timeCard', podTypeForMobile: 'TimeCard', title: 'Ponto', icon: 'fa-clock' },
  ],

  notices: {
    timeCard: requestNotices(TimeCardRequests, 'timeCard'),
    batidaAlteracao: requestNotices(TimeCardRequests, 'batidaAlteracao'),
    gradeHorario: requestNotices(TimeCardRequests, 'gradeHorario'),
  },
};
