import type {
  BatidaAlteracaoTO,
  GradeHorarioTO,
  TimeCardAbonoTO,
  TimeCardRequestWrapperTO,
  UserGradeHorarioTO,
} from '../../../src/pages/time-card/records.ts';
import type { FileTO, UserTO } from '../../../src/records/records.ts';
import { DAY_MS, toIsoDateInCompanyTime } from '../../clock.ts';
import { HttpError } from '../../feature.ts';
import type { NoticeOptions } from '../../notices.ts';
import { type Request, RequestStore } from '../../request-store.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { TimeCardStore } from './days.ts';
import { schedules, WorkingHoursStore } from './schedules.ts';

export const excusedTimeReasons = [
  { id: 1, title: 'Consulta médica', requeredAttachments: true },
  { id: 2, title: 'Compromisso pessoal', requeredAttachments: false },
  { id: 3, title: 'Trânsito ou transporte', requeredAttachments: false },
  { id: 4, title: 'Doação de sangue', requeredAttachments: true },
];

export interface ExcusedTime {
  kind: 'TIMECARD_ABONO';
  /** "YYYY-MM-DD". */
  day: string;
  type: 'FALTA' | 'ATRASO';
  motivoId: number;
  time?: string;
  comment: string;
  attachments: FileTO[];
}

export interface AddedPunch {
  kind: 'ALTERAR_BATIDA';
  day: string;
  order: '1' | '2';
  time: string;
}

export interface WorkingHoursChange {
  kind: 'GRADE_HORARIO';
  day?: undefined;
  schedule: GradeHorarioTO;
}

type TimeCardRequestData = ExcusedTime | AddedPunch | WorkingHoursChange;
type TimeCardRequest = Request & TimeCardRequestData & { enteredByManager?: boolean };

const statusCodes: Record<string, string> = {
  REQUESTED: 'PENDING',
  APPROVED: 'ACCEPTED',
  REJECTED: 'DECLINED',
};
const statusCaptions: Record<string, string> = {
  REQUESTED: 'Pendente',
  APPROVED: 'Aprovado',
  REJECTED: 'Recusado',
};
const noticesByKind = {
  TIMECARD_ABONO: { kind: 'timeCard', title: 'Abono' },
  ALTERAR_BATIDA: { kind: 'batidaAlteracao', title: 'Ajuste de batida' },
  GRADE_HORARIO: { kind: 'gradeHorario', title: 'Mudança de horário' },
};

/** Stores people's requests about their time cards. Each person's manager approves or rejects them. */
export class TimeCardRequestStore extends RequestStore<TimeCardRequest> {
  constructor(world: World) {
    super(world);
    const day = world
      .get(TimeCardStore)
      .getLastWorkdayBefore(toIsoDateInCompanyTime(Date.now() - 40 * DAY_MS));
    // When the sandbox starts, the demo employee already has notifications about two decided requests. These requests
    // are created here.
    const [first] = world.company.people;
    world
      .get(TimeCardStore)
      .changeTimeCardDay(first.id, day, { clockIn1: '08:20', atraso: '00:20', abono: '00:20' });
    this.storeRequest(first, {
      kind: 'TIMECARD_ABONO',
      day,
      type: 'ATRASO',
      motivoId: 3,
      time: '00:20',
      comment: 'Obras na estrada',
      attachments: [],
    } as never).status = 'APPROVED';
    Object.assign(this.storeRequest(first, { kind: 'GRADE_HORARIO', schedule: schedules[2] } as never), {
      status: 'REJECTED',
      message: 'O 1º turno está completo.',
    });
    for (const person of world.company.people.filter(({ id }) => id % 4 === 0)) {
      this.storeRequest(person, { kind: 'ALTERAR_BATIDA', day, order: '1', time: '08:00' } as never);
      if (person.id % 8 === 0) this.all[0].status = 'APPROVED';
    }
  }

  canDecideRequest(person: Person, { userId }: TimeCardRequest): boolean {
    const owner = this.world.company.findPerson(userId);
    return !!owner && this.world.company.findManagerOf(owner) === person;
  }

  protected getNoticeKindAndTitle({ kind, day }: TimeCardRequest) {
    const date = day?.split('-').reverse().slice(0, 2).join('/');
    return date
      ? { ...noticesByKind[kind], title: `${noticesByKind[kind].title} de ${date}` }
      : noticesByKind[kind];
  }

  protected override createDecisionNotice(request: TimeCardRequest): NoticeOptions {
    const notice = super.createDecisionNotice(request);
    return request.enteredByManager
      ? { ...notice, label: `registrou no seu ponto: <b>${this.getNoticeKindAndTitle(request).title}</b>` }
      : notice;
  }

  /** Returns a request of this kind that the person has made or can decide. */
  get<Kind extends TimeCardRequestData['kind']>(id: number, person: Person, kind: Kind) {
    const request = this.getContentVisibleTo(id, person);
    if (request.kind !== kind) throw new HttpError(404, this.notFoundMessage);
    return request as Request & Extract<TimeCardRequestData, { kind: Kind }>;
  }

  /** Returns whether there is no pending or approved request of the same kind for that day. */
  hasNoOtherRequest(
    userId: number,
    asked: Pick<ExcusedTime, 'kind' | 'day' | 'type'> | Pick<AddedPunch, 'kind' | 'day' | 'order'>,
  ) {
    return !this.all.some(
      (request) =>
        request.userId === userId &&
        request.status !== 'REJECTED' &&
        request.day === asked.day &&
        (asked.kind === 'TIMECARD_ABONO'
          ? request.kind === asked.kind && request.type === asked.type
          : request.kind === asked.kind && request.order === asked.order),
    );
  }

  /** Requests that managers make for people of their teams are approved at once. All others wait for a decision. */
  addRequest(owner: Person, asked: TimeCardRequestData, requester = owner): TimeCardRequest {
    const request = this.storeRequest(owner, { ...asked, enteredByManager: requester !== owner });
    if (requester !== owner) this.decideRequest(request.id, requester, 'APPROVED');
    else this.notifyManagerOfRequest(request);
    return request;
  }

  override decideRequest(id: number, person: Person, status: string, message?: string): TimeCardRequest {
    const request = super.decideRequest(id, person, status, message);
    this.notifyRequesterOfDecision(request);
    if (status !== 'APPROVED') return request;
    const days = this.world.get(TimeCardStore);
    if (request.kind === 'GRADE_HORARIO')
      this.world.get(WorkingHoursStore).setWorkingHours(request.userId, request.schedule);
    else if (request.kind === 'ALTERAR_BATIDA')
      days.changeTimeCardDay(request.userId, request.day, {
        [request.order === '1' ? 'clockIn1' : 'clockOut1']: request.time,
      });
    else days.changeTimeCardDay(request.userId, request.day, { abono: request.time ?? '08:48' });
    return request;
  }

  toRequestListRow(request: TimeCardRequest): TimeCardRequestWrapperTO {
    const user = this.findRequesterTO(request);
    return {
      id: request.id,
      typeString: request.kind,
      statusString: statusCodes[request.status],
      date: request.day ? `${request.day}T03:00:00Z` : request.createdOn,
      requestUser: user,
      userName: user?.name,
    };
  }

  toExcusedTimeRequestTO(request: Request & ExcusedTime): TimeCardAbonoTO {
    return {
      id: request.id,
      typeString: request.type === 'FALTA' ? 'Faltou' : 'Atrasou',
      motivo: excusedTimeReasons.find(({ id }) => id === request.motivoId),
      requestStartDate: `${request.day}T03:00:00Z`,
      hourInString: request.time,
      statusString: statusCaptions[request.status],
      creationDate: request.createdOn,
      attachments: request.attachments,
      comment: request.comment,
      commentDecline: request.message,
      requestUser: this.findRequesterTO(request),
    };
  }

  toAddedPunchRequestTO(request: Request & AddedPunch): BatidaAlteracaoTO {
    return {
      id: request.id,
      dataBatida: `${request.day}T03:00:00Z`,
      ordemBatida: request.order,
      horario: request.time,
      ...this.toCommonRequestFields(request),
    };
  }

  toWorkingHoursRequestTO(request: Request & WorkingHoursChange): UserGradeHorarioTO {
    return { id: request.id, gradeHorario: request.schedule, ...this.toCommonRequestFields(request) };
  }

  getWorkingHoursById(id: number): GradeHorarioTO {
    const schedule = schedules.find((schedule) => schedule.id === id);
    if (!schedule) throw new HttpError(400, 'Grade de horário desconhecida');
    return schedule;
  }

  private toCommonRequestFields(request: TimeCardRequest) {
    const { status, createdOn, message } = request;
    return { status: statusCaptions[status], createdOn, message, user: this.findRequesterTO(request) };
  }

  private findRequesterTO({ userId }: Request): UserTO | undefined {
    const { company } = this.world;
    const owner = company.findPerson(userId);
    return (
      owner && {
        ...company.toUserTO(owner),
        externalCode: owner.externalCode,
        companyDepartment: company.findUnitOfPerson(owner)?.departmentName,
      }
    );
  }
}
