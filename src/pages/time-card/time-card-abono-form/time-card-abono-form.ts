import { Component, computed, effect, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { applyWhen, required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { Navigation } from '../../../navigation/navigation';
import { toServerDateFormat, toYearMonthDay } from '../../../records/day';
import type { FileTO } from '../../../records/records';
import { Account } from '../../../services/account';
import type { FilePickerOptions } from '../../../services/files/file-picker';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { serverMessageOr } from '../../../services/server/server-errors';
import { FactRow } from '../../../shared/fact-row';
import { FileField } from '../../../shared/files/file-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireAtLeastOne } from '../../../shared/form/rules/require-at-least-one';
import { requireText } from '../../../shared/form/rules/require-text';
import type { TeamTreeNode } from '../../../shared/requests/team-tree';
import { ui } from '../../../shared/ui';
import { MemberCard } from '../member-card';
import type { AbonoDay, TimeCardAbonoMotivoTO, TimeCardAbonoTO } from '../records';
import { NewestRequests } from '../time-card-requests';

const toTwoDigitText = (number: number) => String(number).padStart(2, '0');
const listTwoDigitNumbersUpTo = (maximum: number) =>
  Array.from({ length: maximum + 1 }, (_, number) => toTwoDigitText(number));

const photoOptions: FilePickerOptions = {
  sources: ['camera', 'gallery'],
  size: { width: 720, height: 540 },
  quality: 100,
};

/**
 * The form in which employees ask their manager to excuse an absence or lateness. Managers can also excuse the missing
 * hours of a team member.
 */
@Component({
  selector: 'page-time-card-abono-form',
  imports: [ui, formUi, FactRow, FileField, MemberCard, TranslatePipe],
  providers: [formDialog],
  templateUrl: './time-card-abono-form.html',
})
export class TimeCardAbonoForm {
  readonly abono = input<AbonoDay>();
  /** The team member whose missing hours a manager excuses. Undefined if users send a request for themselves. */
  readonly selectedUser = input<TeamTreeNode>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly newestRequests = inject(NewestRequests);

  protected readonly excuseReasons = rxResource({
    stream: () => this.api.getList<TimeCardAbonoMotivoTO>('/timeCard/timeCardAbonoMotivo'),
  });
  /** The reasons that the user can choose for the request. Empty until they have loaded. */
  protected readonly listMotivo = computed(() =>
    this.excuseReasons.hasValue() ? this.excuseReasons.value() : [],
  );
  protected readonly formattedRequestDay = computed(() => dayjs(this.abono()?.day).format('DD/MMM/YYYY'));
  protected readonly isExcuseForLateness = computed(() => this.abono()?.type === 'ATRASO');
  private readonly latenessDuration = computed(() => {
    const [hours = 0, minutes = 0] = (this.abono()?.atraso ?? '').split(':').map(Number);
    return { hours, minutes };
  });
  /** The choices of the field "Horas": from 0 to the number of hours by which the employee was late. */
  protected readonly possibleHours = computed(() => listTwoDigitNumbersUpTo(this.latenessDuration().hours));
  protected readonly possibleMins = listTwoDigitNumbersUpTo(59);
  protected readonly photoOptions = photoOptions;

  protected readonly form = this.dialog.createForm({
    value: {
      descontarEm: null as 'FOLHA_PAG' | 'BANCO_HORAS' | null,
      motivoId: null as number | null,
      abonoHour: null as string | null,
      abonoMin: null as string | null,
      comment: '',
      attachments: [] as readonly FileTO[],
    },
    rules: (fields) => {
      required(fields.descontarEm, { when: () => !!this.selectedUser() });
      required(fields.motivoId);
      required(fields.abonoHour, { when: () => this.isExcuseForLateness() });
      required(fields.abonoMin, { when: () => this.isExcuseForLateness() });
      validate(fields.abonoMin, ({ value, valueOf }) => {
        const message = this.getDurationError(valueOf(fields.abonoHour), value());
        return message ? { kind: 'amount', message } : undefined;
      });
      requireText(fields.comment, { longest: 500 });
      applyWhen(
        fields.attachments,
        ({ valueOf }) => this.doesReasonRequireAttachments(valueOf(fields.motivoId)),
        (attachments) =>
          requireAtLeastOne(attachments, 'É obrigatório ao menos um anexo para este motivo de abono.'),
      );
    },
    parentId: () => [this.getEmployeeId(), this.abono()?.day, this.abono()?.type].join(' '),
    send: (request) => {
      const { type, day = '' } = this.abono() ?? {};
      const requestDate = toServerDateFormat(day);
      const member = this.selectedUser();
      return this.api.send(
        'POST',
        member ? path`/timeCard/insertTimeCardAbono/user/${member.id}` : '/timeCard/insertTimeCardAbono',
        { type, requestStartDate: requestDate, requestEndDate: requestDate, ...request },
      );
    },
    record: {
      load: (id) => this.api.get<TimeCardAbonoTO>(path`/timeCard/abono/${id}`),
      read: ({ requestUser, requestStartDate, motivo, comment, attachments, hourInString }) => {
        const isSameDay =
          requestUser?.id === this.getEmployeeId() && toYearMonthDay(requestStartDate) === this.abono()?.day;
        const time = this.isExcuseForLateness() ? hourInString?.match(/\d+/g) : undefined;
        const [abonoHour, abonoMin] = (time ?? []).map((part) => toTwoDigitText(Number(part)));
        return {
          motivoId: motivo?.id,
          comment: isSameDay ? comment : null,
          attachments,
          abonoHour,
          abonoMin,
        };
      },
    },
    duplicateCheck: () => this.newestRequests.loadRequestsOfType('TIMECARD_ABONO', !!this.selectedUser()),
    withdraw: ({ id, statusString }) =>
      statusString === 'Pendente' ? this.api.send('DELETE', path`/timeCard/deleteAbono/${id}`) : undefined,
    failureMessage: serverMessageOr('Erro ao solicitar abono'),
  });

  constructor() {
    effect(() => {
      if (!this.excuseReasons.error()) return;
      const failure = 'Erro ao carregar lista de motivos disponíveis. Tente novamente';
      void this.messages.presentToast(failure, 'danger');
      // Closing the form keeps its draft, so the user's input is restored when the form opens again.
      void this.navigation.close();
    });
  }

  protected readonly save = async (): Promise<void> => {
    const { abonoHour, abonoMin } = this.form().value();
    const isComplete = this.form()
      .errorSummary()
      .every(({ kind }) => kind === 'amount');
    const problem =
      (isComplete && this.getDurationError(abonoHour, abonoMin)) || 'Favor preencher os campos obrigatórios';
    const done = this.selectedUser() ? 'Abono inserido com sucesso' : 'Solicitação concluída com Sucesso';
    if (await this.dialog.save(problem)) void this.messages.presentToast(done, 'success');
  };

  /** Returns an error if the requested time is zero or longer than the lateness. */
  private getDurationError(excusedHours: string | null, excusedMinutes: string | null): string | undefined {
    if (!this.isExcuseForLateness() || excusedHours === null || excusedMinutes === null) return undefined;
    const { hours, minutes } = this.latenessDuration();
    if (Number(excusedHours) * 60 + Number(excusedMinutes) > hours * 60 + minutes)
      return this.messages.translate(
        'A quantidade de horas e minutos não pode passar de {{hours}}h e {{minutes}}min',
        { hours, minutes },
      );
    if (!Number(excusedHours) && !Number(excusedMinutes))
      return 'Insira uma quantidade de horas e minutos maior que zero';
    return undefined;
  }

  private doesReasonRequireAttachments(reasonId: number | null): boolean {
    return !!this.listMotivo().find(({ id }) => id === reasonId)?.requeredAttachments;
  }

  private getEmployeeId(): number {
    return this.selectedUser()?.id ?? this.account.loggedUser()?.id ?? 0;
  }
}
