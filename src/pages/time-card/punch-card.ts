import { computed, inject, linkedSignal } from '@angular/core';
import { Navigation } from '../../navigation/navigation';
import { Account } from '../../services/account';
import { Busy } from '../../services/overlays/busy';
import { Messages } from '../../services/overlays/messages';
import { ReportingLine } from '../../services/reporting-line';
import { Api, path, type Query } from '../../services/server/api';
import { serverMessageOr } from '../../services/server/server-errors';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../shared/lists/paged-list';
import { repeatWhilePageIsVisible } from '../../shared/refresh-triggers';
import type { TeamTreeNode } from '../../shared/requests/team-tree';
import type { AbonoDay, MissingPunch, TimeCardDayTO, TimeCardMonthTO } from './records';
import { parseTimeCardRowDate, toNoonTimestamp } from './time-card-dates';

/** If there is no time, for example no overtime, the server sends "00:00" or an empty text. */
export const isTimeMoreThanZero = (time?: string | null): time is string => !!time && time !== '00:00';

/**
 * The time card of the user or of a team member. Opens the request forms, for example to add a missing punch. Create it
 * in an injection context.
 */
export class PunchCard {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly reportingLine = inject(ReportingLine);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly loggedUser = inject(Account).loggedUser;

  readonly months = new PagedList<TimeCardMonthTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/timeCard/availableMonths', this.getTeamMemberQueryParameters()),
  );
  readonly selectedMonth = linkedSignal<readonly TimeCardMonthTO[], TimeCardMonthTO | undefined>({
    source: () => this.months.rows(),
    // The newest month is displayed, also once another month has begun, unless the user has chosen an older one.
    computation: (months, previous) =>
      (previous?.value?.date !== previous?.source.at(0)?.date &&
        months.find(({ date }) => date === previous?.value?.date)) ||
      months.at(0),
    equal: (month, other) => month?.date === other?.date,
  });
  /**
   * The month and year, such as "Maio/2026". An invisible space allows a line break after the slash on narrow phones.
   */
  readonly monthCaption = computed(() => this.selectedMonth()?.monthYearString.replace('/', '/\u200b'));
  readonly days = new PagedList<TimeCardDayTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const month = this.selectedMonth();
      return (
        month && this.api.get('/timeCard/list', { date: month.date, ...this.getTeamMemberQueryParameters() })
      );
    },
    // Hides the days of the previous month while the new month loads. Otherwise the user could open a request for a day
    // in the wrong month.
    { hidesPreviousRows: true, key: ({ oficialDateStringMobile }) => oficialDateStringMobile },
  );

  constructor(private readonly getTeamMember: () => TeamTreeNode | undefined = () => undefined) {
    repeatWhilePageIsVisible(() => {
      // A new month may have begun since the list was loaded.
      this.months.refresh();
      this.days.refresh();
    });
  }

  /** Lets the user choose a month. Choosing the displayed month again reloads its days. */
  async presentPopover(monthButtonClick: Event): Promise<void> {
    const month = await this.navigation.openPopover<'TimeCardPopover', TimeCardMonthTO>(
      'TimeCardPopover',
      { availableMonths: this.months.rows() },
      monthButtonClick,
    );
    if (month?.date === this.selectedMonth()?.date) this.days.reload();
    else if (month) this.selectedMonth.set(month);
  }

  /** Opens the working hours ("grade de horário") of the user or of the team member. */
  async showGradeHorario(): Promise<void> {
    const [member, user] = [this.getTeamMember(), this.loggedUser()];
    if (!user) return;
    await this.navigation.openModal(
      'TimeCardGradeHorarioAtualDetailPage',
      member ? { user: member, managerId: user.id } : { user },
    );
  }

  /**
   * Opens the form in which the user asks the manager to excuse missing hours, if the server permits a request. If the
   * user was absent and late on the same day, the request is for the absence.
   */
  async canRequestAbono({ falta, atraso, oficialDateStringMobile }: TimeCardDayTO): Promise<void> {
    const employee = this.getTeamMember() ?? this.loggedUser();
    const month = this.selectedMonth();
    if (!employee || !month || !(await this.checkMonthIsOpenForRequests(month))) return;
    const day = parseTimeCardRowDate(oficialDateStringMobile, month.monthYearString);
    const abono: AbonoDay = { type: isTimeMoreThanZero(falta) ? 'FALTA' : 'ATRASO', day, atraso };
    const canOpenForm = await this.askServerIfRequestIsAllowed(
      path`/timeCard/canRequestAbono/${employee.id}`,
      { type: abono.type, date: toNoonTimestamp(day) },
      'Já foi realizada uma solicitação para esta mesma data e tipo.',
    );
    if (canOpenForm)
      await this.openRequestForm('TimeCardAbonoForm', { abono, selectedUser: this.getTeamMember() });
  }

  /**
   * Opens the form in which the user asks the manager to add a missing punch, if the server permits a request. The
   * punch number is "1" for the day's first entry and "2" for its first exit.
   */
  async canRequestAltBatida(day: TimeCardDayTO, missingPunchNumber: '1' | '2'): Promise<void> {
    const [member, user] = [this.getTeamMember(), this.loggedUser()];
    const month = this.selectedMonth();
    if (!user || !month || !(await this.checkMonthIsOpenForRequests(month))) return;
    const manager = member
      ? { ok: true as const, value: user.id }
      : await this.busy.run(this.reportingLine.getManagerId());
    if (!manager.ok) return;
    const batida: MissingPunch = {
      userId: (member ?? user).id,
      userManagerId: manager.value,
      day: parseTimeCardRowDate(day.oficialDateStringMobile, month.monthYearString),
      ordemBatida: missingPunchNumber,
      otherPunchTime: (missingPunchNumber === '1' ? day.clockOut1 : day.clockIn1) ?? '',
    };
    const canOpenForm = await this.askServerIfRequestIsAllowed(
      '/timeCard/batida/alteracao/podeSolicitar',
      { userId: batida.userId, date: toNoonTimestamp(batida.day), ordem: missingPunchNumber },
      'Já foi realizada uma solicitação para esta mesma batida',
    );
    if (canOpenForm) await this.openRequestForm('TimeCardBatidaFormPage', { batida, selectedUser: member });
  }

  private async openRequestForm(
    ...[form, params]:
      | ['TimeCardAbonoForm', { abono: AbonoDay; selectedUser?: TeamTreeNode }]
      | ['TimeCardBatidaFormPage', { batida: MissingPunch; selectedUser?: TeamTreeNode }]
  ): Promise<void> {
    await this.navigation.openModal(form, params);
  }

  /** Returns true if the month is still open for requests. Displays an error if it is closed. */
  private checkMonthIsOpenForRequests({ date, monthYearString }: TimeCardMonthTO): Promise<boolean> {
    return this.askServerIfRequestIsAllowed(
      '/timeCard/limitDate/canRequest',
      { date },
      this.messages.translate('As solicitações para o período {{month}} estão encerradas.', {
        month: monthYearString,
      }),
      'Erro ao consultar abertura da folha para solicitações',
    );
  }

  private async askServerIfRequestIsAllowed(
    address: string,
    query: Query,
    refusalText: string,
    errorText = 'Não foi possível verificar se já existe uma solicitação',
  ): Promise<boolean> {
    const outcome = await this.busy.run(this.api.get<unknown>(address, query), () => '');
    if (outcome.ok && outcome.value === true) return true;
    void this.messages.presentSimpleAlert(
      'Atenção!',
      outcome.ok ? refusalText : serverMessageOr(errorText)(outcome.error),
    );
    return false;
  }

  private getTeamMemberQueryParameters(): Query {
    const member = this.getTeamMember();
    return member ? { idUser: member.id } : {};
  }
}
