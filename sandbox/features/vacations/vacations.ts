/*
 * Keeps vacations and moves them through request, decision, cancellation and replacement. A
 * vacation belongs to an earning year and is taken in the year after it. First requests fill in
 * the existing record, while a request after a rejection or cancellation stores a new one and
 * links the former to it through replacedById. Both paths check ownership and status, validate the
 * periods with the rules shared with the app's form, and only then change anything and notify the
 * manager. Times are milliseconds, and calendar days are read in UTC.
 */
import {
  emptyFormValue,
  listBrokenVacationRules,
  listVacationPeriods,
  type VacationFormValue,
} from '../../../src/pages/vacations/period-rules.ts';
import type { ErpConfigurationTO, ErpFeriasTO } from '../../../src/pages/vacations/records.ts';
import { DAY_MS, getMonthIndexInCompanyTime, getYearInCompanyTime } from '../../clock.ts';
import { HttpError } from '../../feature.ts';
import { type Request, RequestStore } from '../../request-store.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';

/** A continuous part of a vacation. It begins at midnight in the company's time zone. */
export interface Period {
  start: number;
  /**
   * Includes the first day, so the last day is start + (days - 1) * DAY_MS.
   */
  days: number;
  /** The number of vacation days that the person sells to the company. */
  sold: number;
  /**
   * If true, the receipt adds half a month's salary as the first part of the 13th salary.
   */
  isAdvanced: boolean;
  /**
   * Missing until the person accepts the document, which the documents report as false.
   */
  isNoticeAccepted?: boolean;
  isReceiptAccepted?: boolean;
}

export interface Vacation extends Request {
  /** The first day of the working year in which the vacation is earned. */
  earningYearStart: number;
  /**
   * Empty until periods are requested. The order matters: sold days are booked on the first
   * period, and the index is part of the id of a period's documents.
   */
  periods: Period[];
  /** The id of the request that replaced this one. */
  replacedById?: number;
}

/** A part of a vacation, as the app sends it in a request. */
interface RequestedPeriod {
  dtInicio: string;
  dtFim: string;
  nroDiasAbono: number;
  paga1aParc13: boolean;
}

/**
 * The same object feeds the validation below and is sent to the app with each vacation, so both
 * work with the same limits.
 */
const configuration: ErpConfigurationTO = {
  maxPeriodos: 3,
  maxPeriodosAbono: 2,
  minDiasPrimeiroPeriodo: 10,
  minDiasSegundoPeriodo: 5,
  minDiasTerceiroPeriodo: 5,
  divisoesPossiveis: [],
  habilitarAbonoDivisao: true,
  abonoMsg: 'O abono é pago com o primeiro período.',
};

/**
 * Month and day without a year, in the form that canVacationStartOn cuts from an ISO date:
 * 2025-12-25 gives 12-25.
 */
const holidays = ['01-01', '04-21', '05-01', '09-07', '10-12', '11-02', '11-15', '11-20', '12-25'];

/**
 * Keeps the time of day. 29 February plus one year becomes 1 March, because setUTCFullYear carries
 * the missing day over.
 */
export const addYears = (time: number, years: number): number => {
  const date = new Date(time);
  return date.setUTCFullYear(date.getUTCFullYear() + years);
};
/**
 * 03:00 UTC is midnight in the company's time zone, so the UTC date of such a time is also the
 * company's date. The checks and formats that read UTC days depend on this.
 */
const getMonthStart = (year: number, month: number) => Date.UTC(year, month, 1, 3);
export const toUtcIsoDate = (time: number): string => new Date(time).toISOString().slice(0, 10);

/** By law, a vacation can't begin on a Sunday or holiday, or on the two days before one. */
export const canVacationStartOn = (time: number): boolean =>
  [0, 1, 2].every((days) => {
    // A Friday fails because the second day after it is a Sunday. A Thursday passes unless it or
    // one of the next two days is a holiday.
    const day = new Date(time + days * DAY_MS);
    return day.getUTCDay() !== 0 && !holidays.includes(day.toISOString().slice(5, 10));
  });

export const isEarlyEnoughToCancelVacation = (start: number): boolean => start > Date.now() + 35 * DAY_MS;

/** Stores everybody's vacations. The employee's manager or HR approves or rejects the requested periods. */
export class VacationStore extends RequestStore<Vacation> {
  constructor(world: World) {
    super(world);
    for (const person of world.company.people) {
      // The id moves the start back by zero to six months. The month may become negative: Date.UTC
      // carries -2 into November of the previous year.
      const began = (yearsAgo: number) =>
        getMonthStart(getYearInCompanyTime() - yearsAgo, getMonthIndexInCompanyTime() - (person.id % 7));
      const whole = (begins: number, month: number): Period => {
        // The first 365 days are the earning year, in which the vacation can't be taken yet. With
        // month 5, the search begins 515 days after the start of that year and moves on a day at a
        // time until a start is allowed.
        let start = begins + (365 + 30 * month) * DAY_MS;
        while (!canVacationStartOn(start)) start += DAY_MS;
        return { start, days: 30, sold: 0, isAdvanced: false };
      };
      // Varies the middle vacation among people: id 6 gives 6 % 4 = 2, which is REQUESTED.
      const status = ['REJECTED', 'WAITING_REQUEST', 'REQUESTED', 'APPROVED'][person.id % 4];
      const seeds: [begins: number, status: string, periods: Period[]][] = [
        [began(2), 'APPROVED', [whole(began(2), 5)]],
        [began(1), status, status === 'WAITING_REQUEST' ? [] : [whole(began(1), 9)]],
        [began(0), 'INCOMPLETE_PERIOD', []],
      ];
      // Sets the status directly, so the examples skip the validation and the notice to the
      // manager that real requests go through.
      for (const [begins, status, periods] of seeds)
        Object.assign(this.storeRequest(person, { earningYearStart: begins, periods }), {
          status,
          message: status === 'REJECTED' ? 'Neste mês fechamos o balanço.' : undefined,
        });
    }
  }

  canDecideRequest(person: Person, { userId }: Vacation): boolean {
    const { company } = this.world;
    const owner = company.findPerson(userId);
    // Comes before the permission check, so that HR people can't decide their own requests.
    if (userId === person.id) return false;
    return (
      (owner && company.findManagerOf(owner) === person) ||
      company.hasPermission(person, 'MANAGER_ERP_FERIAS_ALL')
    );
  }

  /**
   * Uses the first period for the date. A vacation without periods gets the plain title.
   */
  protected getNoticeKindAndTitle({ periods: [first] }: Vacation) {
    const day = first && toUtcIsoDate(first.start).split('-').reverse().join('/');
    return { kind: 'erpUsersFerias', title: day ? `Férias a partir de ${day}` : 'Férias' };
  }

  /** Returns one of the user's own vacations, if it can still be changed. */
  private getOwnOpenVacation(id: number, user: Person): Vacation {
    const vacation = this.getContentVisibleTo(id, user);
    if (vacation.userId !== user.id) throw new HttpError(403, 'Sem permissão');
    // A replaced vacation is closed. Otherwise one rejected request could be followed by several
    // new ones.
    if (vacation.replacedById) throw new HttpError(409, 'Já existe outra solicitação');
    return vacation;
  }

  /** Requests the periods of a vacation for the first time. */
  requestVacationPeriods(id: number, user: Person, asked: readonly RequestedPeriod[]): Vacation {
    const vacation = this.getOwnOpenVacation(id, user);
    if (!['WAITING_REQUEST', 'INCOMPLETE_PERIOD'].includes(vacation.status))
      throw new HttpError(409, 'Estas férias já foram solicitadas');
    // The periods are validated before Object.assign changes anything, so a broken rule leaves the
    // vacation as it was. The new createdOn moves the request to the top of the manager's list.
    Object.assign(vacation, {
      periods: this.validateVacationPeriods(vacation, asked),
      status: 'REQUESTED',
      createdOn: Date.now(),
    });
    this.notifyManagerOfRequest(vacation);
    return vacation;
  }

  /** Requests new periods after a rejection, or to replace periods that the person cancels. */
  requestNewPeriods(
    id: number,
    user: Person,
    asked: readonly RequestedPeriod[],
    isCancelled: boolean,
  ): Vacation {
    const former = this.getOwnOpenVacation(id, user);
    // A cancellation needs a request that is still undecided, or an approved one whose periods all
    // begin late enough. Without a cancellation, only a rejected request can be replaced.
    const isPossible = isCancelled
      ? former.status === 'REQUESTED' || this.canCancelVacation(former)
      : former.status === 'REJECTED';
    if (!isPossible) throw new HttpError(409, 'A solicitação já foi respondida');
    // Must come before storeRequest: if the periods are refused, no new request exists and the
    // former one stays open.
    const periods = this.validateVacationPeriods(former, asked);
    const following = this.storeRequest(user, { earningYearStart: former.earningYearStart, periods });
    former.replacedById = following.id;
    // A rejected request keeps its status and is closed by replacedById alone.
    if (isCancelled) former.status = 'CANCELLED';
    this.notifyManagerOfRequest(following);
    return following;
  }

  override decideRequest(id: number, person: Person, status: string, message?: string): Vacation {
    // The base class decides first. If it throws, the requester gets no notice.
    const vacation = super.decideRequest(id, person, status, message);
    this.notifyRequesterOfDecision(vacation);
    return vacation;
  }

  private validateVacationPeriods(
    { earningYearStart }: Vacation,
    asked: readonly RequestedPeriod[],
  ): Period[] {
    // Rebuilds the value of the app's form so that the shared rules can check it. The fields are
    // numbered from 1: the second period becomes dtInicio2, dtFim2 and anteciparParc2, and periods
    // that weren't sent keep the empty defaults.
    const choice: VacationFormValue = {
      ...emptyFormValue,
      vender: asked.some(({ nroDiasAbono }) => nroDiasAbono > 0),
      dividir: asked.length > 1,
      ...(Object.fromEntries(
        asked.flatMap(({ dtInicio, dtFim, paga1aParc13 }, i) => [
          [`dtInicio${i + 1}`, toUtcIsoDate(Date.parse(dtInicio))],
          [`dtFim${i + 1}`, toUtcIsoDate(Date.parse(dtFim))],
          [`anteciparParc${i + 1}`, paga1aParc13],
        ]),
      ) as Partial<VacationFormValue>),
    };
    // An earning year that starts on 2024-03-01 allows vacation from 2025-03-01 to 2026-02-28.
    const frame = {
      first: toUtcIsoDate(addYears(earningYearStart, 1)),
      last: toUtcIsoDate(addYears(earningYearStart, 2) - DAY_MS),
      configuration,
    };
    // Only the first broken rule is reported, with the {{name}} places in its message filled from
    // placeholderValues.
    const [breach] = listBrokenVacationRules(choice, frame);
    if (breach)
      throw new HttpError(
        400,
        breach.message.replace(/\{\{(\w+)\}\}/g, (_place, name: string) =>
          String(breach.placeholderValues?.[name]),
        ),
      );
    // The results are matched with the requested periods by index, so both lists must have the
    // same order.
    return listVacationPeriods(choice)
      .slice(0, asked.length)
      .map(({ days, isAdvanced }, i) => {
        const start = Date.parse(asked[i].dtInicio);
        if (!canVacationStartOn(start))
          throw new HttpError(400, 'A data de início não pode iniciar antes de finais de semana e feriados');
        // Selling always means 10 days on the first period, whatever number the app sent and
        // whichever period it was sent with.
        return { start, days, sold: choice.vender && !i ? 10 : 0, isAdvanced };
      });
  }

  private canCancelVacation({ status, periods }: Vacation): boolean {
    return status === 'APPROVED' && periods.every(({ start }) => isEarlyEnoughToCancelVacation(start));
  }

  /**
   * Returns a period of the user's own approved vacations. Its id is ten times the vacation's id, plus the index of the
   * period.
   */
  getApprovedVacationPeriod(id: number, user: Person): { vacation: Vacation; period: Period } {
    // Id 122 means vacation 12 and index 2. One digit is enough for the index because a request
    // has at most three periods.
    const vacation = this.listRequestsOf(user).find((vacation) => vacation.id === Math.floor(id / 10));
    const period = vacation?.periods[id % 10];
    if (vacation?.status !== 'APPROVED' || !period) throw new HttpError(404, 'Documento não encontrado');
    return { vacation, period };
  }

  /**
   * Builds the period ids that getApprovedVacationPeriod takes apart again. The payment date, two
   * days before the start, and the documents appear only after approval. The earliest request date
   * is the start of the year after the earning year or 35 days from now, whichever is later.
   */
  toVacationTO(vacation: Vacation): ErpFeriasTO {
    const { id, userId, status, earningYearStart, periods, message, replacedById } = vacation;
    const { company } = this.world;
    const owner = company.findPerson(userId);
    const isIssued = status === 'APPROVED';
    return {
      id,
      threadId: replacedById,
      hasThread: !!replacedById,
      status,
      statusString: status,
      message,
      user: owner && { ...company.toUserTO(owner), externalCode: owner.externalCode },
      inicioPeriodoAquisitivo: earningYearStart,
      fimPeriodoAquisitivo: addYears(earningYearStart, 1) - DAY_MS,
      inicioPeriodogozo: addYears(earningYearStart, 1),
      fimPeriodogozo: addYears(earningYearStart, 2) - DAY_MS,
      minRequestDate: Math.max(addYears(earningYearStart, 1), Date.now() + 35 * DAY_MS),
      vendeu: periods.some(({ sold }) => sold > 0),
      canCancel: this.canCancelVacation(vacation),
      erpConfiguration: configuration,
      feriasDatas: periods.map(({ start, days, sold, isAdvanced }, i) => ({
        id: id * 10 + i,
        dtInicio: start,
        dtFim: start + (days - 1) * DAY_MS,
        nroDiasFerias: days,
        nroDiasAbono: sold,
        paga1aParc13: isAdvanced,
        dataPagamento: isIssued ? start - 2 * DAY_MS : undefined,
        hasAviso: isIssued,
        hasRecibo: isIssued,
      })),
    };
  }
}
