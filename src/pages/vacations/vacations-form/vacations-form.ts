import { booleanAttribute, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { validate, validateTree } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { map, of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { toServerDateFormat, toYearMonthDay } from '../../../records/day';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { serverMessageOr } from '../../../services/server/server-errors';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { ToggleField } from '../../../shared/form/toggle-field';
import { ui } from '../../../shared/ui';
import {
  adjustFormValueToCompanyRules,
  type BrokenRule,
  countDisplayedPeriods,
  countVacationDaysLeftToPlan,
  emptyFormValue,
  getMaxVacationPeriodCount,
  getRequiredVacationDayCount,
  listBrokenVacationRules,
  listVacationPeriods,
  type VacationFormValue,
  type VacationLimits,
} from '../period-rules';
import type { ErpFeriasTO } from '../records';
import { StartDayChecks } from '../start-day-checks';

/** The form in which employees request a vacation. A new request can also replace an earlier request. */
@Component({
  selector: 'page-vacations-form',
  imports: [ui, formUi, DateField, ToggleField, TranslatePipe],
  providers: [formDialog, StartDayChecks],
  templateUrl: './vacations-form.html',
  styleUrl: './vacations-form.scss',
})
export class VacationsFormPage {
  readonly vacation = input<ErpFeriasTO>();
  /** True if the new request replaces an earlier request. The server then cancels the earlier request. */
  readonly forCancel = input(false, { transform: booleanAttribute });
  /** True if the manager has refused the earlier request and the user tries again. */
  readonly requestAgain = input(false, { transform: booleanAttribute });

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly startDayChecks = inject(StartDayChecks);

  protected readonly companyVacationRules = computed(() => this.vacation()?.erpConfiguration ?? {});
  protected readonly earliestVacationDay = computed(
    () => toYearMonthDay(this.vacation()?.minRequestDate) || undefined,
  );
  /**
   * The day at which the date picker for the start of a period opens. The server refuses a vacation that starts right
   * before a weekend, so the picker suggests the first allowed Monday.
   */
  protected readonly earliestVacationMonday = computed(() => {
    const first = dayjs(this.earliestVacationDay());
    return first.add((8 - first.day()) % 7, 'day').format('YYYY-MM-DD');
  });
  protected readonly latestVacationDay = computed(
    () => toYearMonthDay(this.vacation()?.fimPeriodogozo) || '2099-12-31',
  );
  private readonly allowedDatesAndCompanyRules = computed((): VacationLimits => ({
    first: toYearMonthDay(this.vacation()?.inicioPeriodogozo),
    last: toYearMonthDay(this.vacation()?.fimPeriodogozo),
    configuration: this.companyVacationRules(),
  }));

  protected readonly form = this.dialog.createForm({
    value: emptyFormValue,
    rules: (fields) => {
      validateTree(fields, ({ value, fieldTree }) =>
        listBrokenVacationRules(value(), this.allowedDatesAndCompanyRules()).flatMap((breach) =>
          breach.fields.map((field) => ({
            kind: 'period',
            message: this.toTranslatedErrorText(breach),
            fieldTree: fieldTree[field],
          })),
        ),
      );
      for (const field of [fields.dtInicio1, fields.dtInicio2, fields.dtInicio3])
        validate(field, ({ value }) => {
          const message = this.startDayChecks.getError(value());
          return message ? { kind: 'start', message } : undefined;
        });
    },
    parentId: () => this.vacation()?.id,
    send: (choice) => this.sendVacationRequest(choice),
    record: {
      read: ({ feriasDatas = [] }: ErpFeriasTO) => ({
        dtInicio1: toYearMonthDay(feriasDatas[0]?.dtInicio),
        dtFim1: toYearMonthDay(feriasDatas[0]?.dtFim),
        dtInicio2: toYearMonthDay(feriasDatas[1]?.dtInicio),
        dtFim2: toYearMonthDay(feriasDatas[1]?.dtFim),
        dtInicio3: toYearMonthDay(feriasDatas[2]?.dtInicio),
        dtFim3: toYearMonthDay(feriasDatas[2]?.dtFim),
      }),
    },
    duplicateCheck: () =>
      this.loadRequest(this.vacation()?.id).pipe(
        switchMap(({ hasThread, threadId, feriasDatas }) => {
          if (!this.isBasedOnEarlierRequest()) return of([{ feriasDatas }]);
          return hasThread ? this.loadRequest(threadId).pipe(map((next) => [next])) : of([]);
        }),
      ),
    withdraw: () => undefined,
    failureMessage: serverMessageOr('Erro ao solicitar férias'),
  });

  private readonly formValue = computed(() => this.form().value());
  protected readonly remainingVacationDays = computed(() => countVacationDaysLeftToPlan(this.formValue()));
  protected readonly requiredVacationDayCount = computed(() => getRequiredVacationDayCount(this.formValue()));
  protected readonly canSellVacationDays = computed(
    () => !this.formValue().dividir || !!this.companyVacationRules().habilitarAbonoDivisao,
  );
  protected readonly canDivideVacation = computed(
    () => getMaxVacationPeriodCount(this.formValue(), this.companyVacationRules()) > 1,
  );
  protected readonly displayedVacationPeriods = computed(() => {
    const { form } = this;
    return [
      { start: form.dtInicio1, end: form.dtFim1, advance: form.anteciparParc1 },
      { start: form.dtInicio2, end: form.dtFim2, advance: form.anteciparParc2 },
      { start: form.dtInicio3, end: form.dtFim3, advance: form.anteciparParc3 },
    ].slice(0, countDisplayedPeriods(this.formValue(), this.companyVacationRules()));
  });

  constructor() {
    let previous: VacationFormValue | undefined;
    effect(() => {
      const choice = this.formValue();
      // While the draft is being restored, its values must not be changed.
      if (this.dialog.isSavingBlocked()) return;
      const adjusted = adjustFormValueToCompanyRules(choice, previous ?? choice, this.companyVacationRules());
      previous = adjusted;
      if (JSON.stringify(adjusted) !== JSON.stringify(choice)) this.form().value.set(adjusted);
      void untracked(() => this.checkStartDaysAgainstWeekendsAndHolidays());
    });
    const vacationCheck = effect(() => {
      vacationCheck.destroy();
      if (!this.vacation()) void untracked(() => this.dialog.close());
    });
  }

  /**
   * The day at which the date picker for the end of a period opens. For an undivided vacation, this is the last of the
   * 20 or 30 vacation days.
   */
  protected suggestVacationEndDay(startDay: string): string | undefined {
    if (!startDay || this.formValue().dividir) return startDay || this.earliestVacationDay();
    const days = getRequiredVacationDayCount(this.formValue()) - 1;
    return dayjs(startDay).add(days, 'day').format('YYYY-MM-DD');
  }

  protected getPeriodHeading(periodNumber: number): string {
    return this.messages.translate('{{number}}º Período', { number: periodNumber });
  }

  protected readonly save = async (): Promise<void> => {
    await this.busy.run(this.checkStartDaysAgainstWeekendsAndHolidays());
    const [breach] = listBrokenVacationRules(this.formValue(), this.allowedDatesAndCompanyRules());
    const refused = listVacationPeriods(this.formValue()).map(({ start }) =>
      this.startDayChecks.getError(start),
    );
    if (
      !this.dialog.validateBeforeSaving(breach ? this.toTranslatedErrorText(breach) : refused.find(Boolean))
    )
      return;
    if (!(await this.isRequestStatusUnchanged())) return;
    const isConfirmed = await this.messages.presentQuestion(
      'Atenção!',
      'Você confirma a solicitação das Férias?',
      'Sim',
      'Cancelar',
    );
    const saved = isConfirmed && (await this.dialog.saveWithoutClosing<ErpFeriasTO>());
    if (!saved) return;
    void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
    await this.dialog.close(saved.answer ?? {});
  };

  /**
   * Returns true if the request still has the status that the page displays. If the manager has approved or refused the
   * request meanwhile, the form closes and keeps its draft.
   */
  private async isRequestStatusUnchanged(): Promise<boolean> {
    const { id, status } = this.vacation() ?? {};
    const current = await this.busy.run(this.loadRequest(id), serverMessageOr('Erro ao solicitar férias'));
    if (!current.ok) return false;
    if (current.value.status === status || (await this.dialog.draft?.hasServerSavedForm())) return true;
    void this.messages.presentToast('A solicitação mudou. Veja como ela está agora.', 'info');
    await this.navigation.close();
    return false;
  }

  private checkStartDaysAgainstWeekendsAndHolidays(): Promise<void> {
    return this.startDayChecks.checkIfVacationCanStartOnDays(
      listVacationPeriods(this.formValue()).flatMap(({ start }) => start || []),
    );
  }

  private readonly loadRequest = (id = 0) => this.api.get<ErpFeriasTO>(path`/erp/request/ferias/${id}`);

  private isBasedOnEarlierRequest(): boolean {
    return this.forCancel() || this.requestAgain();
  }

  private sendVacationRequest(formValue: VacationFormValue) {
    const vacation = this.vacation();
    const feriasDatas = listVacationPeriods(formValue)
      .filter(({ days }) => days)
      .map(({ number, start, end, days, isAdvanced }) => ({
        dtInicio: toServerDateFormat(start),
        dtFim: toServerDateFormat(end),
        nroDiasAbono: formValue.vender && number === 1 ? 10 : 0,
        nroDiasFerias: days,
        paga1aParc13: isAdvanced,
      }));
    const formerId = vacation?.id ?? 0;
    const body = {
      ...vacation,
      ...(this.isBasedOnEarlierRequest() && { id: 0, threadId: formerId }),
      feriasDatas,
    };
    return this.forCancel()
      ? this.api.put<ErpFeriasTO>(path`/erp/request/ferias/cancelar/${formerId}`, body)
      : this.api.post<ErpFeriasTO>('/erp/request/ferias/', body);
  }

  private toTranslatedErrorText({ message, placeholderValues = {} }: BrokenRule): string {
    const formatValue = (name: string, value: string | number) => {
      if (name === 'first' || name === 'last') return dayjs(value).format('DD/MMM/YYYY');
      if (name === 'divisions') return String(value).replaceAll('ou', this.messages.translate('ou'));
      return value;
    };
    const formattedValues = Object.entries(placeholderValues).map(([name, value]) => [
      name,
      formatValue(name, value),
    ]);
    return this.messages.translate(message, Object.fromEntries(formattedValues) as typeof placeholderValues);
  }
}
