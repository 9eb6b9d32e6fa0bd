import { Component, computed, effect, inject, input, linkedSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendarOutline, createOutline, personRemoveOutline } from 'ionicons/icons';
import { of, switchMap } from 'rxjs';
import type { UserTO } from '../../../records/records';
import { Messages } from '../../../services/overlays/messages';
import { ReportingLine } from '../../../services/reporting-line';
import { Api, path } from '../../../services/server/api';
import { serverMessageOr } from '../../../services/server/server-errors';
import { FactRow } from '../../../shared/fact-row';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadStatus } from '../../../shared/lists/load-status';
import { ui } from '../../../shared/ui';
import { MemberCard } from '../member-card';
import type { GradeHorarioTO, UserGradeHorarioTO } from '../records';
import { NewestRequests } from '../time-card-requests';

addIcons({ calendarOutline, createOutline, personRemoveOutline });

/**
 * An employee's current working hours. Employees can request different working hours, managers can change the working
 * hours of a team member.
 */
@Component({
  selector: 'page-time-card-grade-horario-atual-detail',
  imports: [ui, formUi, DialogHeader, EmptyCard, FactRow, LoadStatus, MemberCard, TranslatePipe],
  providers: [formDialog],
  templateUrl: './time-card-grade-horario-atual-detail.html',
})
export class TimeCardGradeHorarioAtualDetailPage {
  readonly user = input<UserTO & { companyId?: number }>();
  /** The id of the manager who opens the page for a team member. Undefined if users open their own working hours. */
  readonly managerId = input<number>();

  private readonly api = inject(Api);
  protected readonly dialog = inject(FormDialog);
  private readonly reportingLine = inject(ReportingLine);
  private readonly messages = inject(Messages);
  private readonly newestRequests = inject(NewestRequests);

  /** True while the form is displayed. The form is displayed immediately if its draft already contains a choice. */
  protected readonly wantToRequest = linkedSignal(() => !!this.form.gradeHorarioId().value());
  protected readonly currentSchedule = rxResource({
    params: () => this.user()?.id,
    stream: ({ params: id }) =>
      this.api.get<UserGradeHorarioTO | null>(path`/timeCard/gradeHorario/user/${id}`),
  });
  /** The employee's current working hours. Undefined until they have loaded, or if the employee has none. */
  protected readonly myGradeHorario = computed(() => {
    const schedule = this.currentSchedule.hasValue() ? this.currentSchedule.value()?.gradeHorario : undefined;
    return schedule?.horario ? schedule : undefined;
  });

  /** The working hours that the user can choose from. Null while an earlier request is pending. */
  protected readonly availableSchedules = rxResource({
    params: () => (this.wantToRequest() ? this.user() : undefined),
    stream: ({ params: { id, companyId = 0 } }) =>
      this.api
        .get<boolean>(path`/timeCard/gradeHorario/canRequest/user/${id}`)
        .pipe(
          switchMap((canRequest) =>
            canRequest === true
              ? this.api.getList<GradeHorarioTO>(path`/timeCard/gradeHorario/list/${companyId}`)
              : of(null),
          ),
        ),
  });
  protected readonly hasAvailableSchedules = computed(
    () => this.availableSchedules.hasValue() && !!this.availableSchedules.value()?.length,
  );

  protected readonly form = this.dialog.createForm({
    value: { gradeHorarioId: null as number | null },
    rules: (fields) => required(fields.gradeHorarioId),
    parentId: () => this.user()?.id,
    send: ({ gradeHorarioId }) =>
      this.getDecidingManagerId().pipe(
        switchMap((userManagerId) =>
          this.api.send(
            'POST',
            this.managerId() ? '/timeCard/gradeHorario/user/byManager/' : '/timeCard/gradeHorario/user/',
            { id: 0, userId: this.user()?.id, userManagerId, gradeHorarioId },
          ),
        ),
      ),
    record: {
      load: (id) => this.api.get<UserGradeHorarioTO>(path`/timeCard/gradeHorario/${id}`),
      read: ({ gradeHorario }) => ({ gradeHorarioId: gradeHorario?.id }),
    },
    duplicateCheck: () =>
      this.managerId() ? 'harmless' : this.newestRequests.loadRequestsOfType('GRADE_HORARIO', false),
    withdraw: ({ id, status }) =>
      status === 'Pendente' ? this.api.send('DELETE', path`/timeCard/gradeHorario/user/${id}`) : undefined,
    failureMessage: serverMessageOr('Erro ao solicitar alteração na Grade de Horário'),
  });

  constructor() {
    const userCheck = effect(() => {
      userCheck.destroy();
      if (!this.user()?.id) void this.dialog.close();
    });
  }

  protected readonly close = () => this.dialog.close();

  protected readonly save = async (): Promise<void> => {
    const done = this.managerId()
      ? 'Grade de Horário inserida com sucesso'
      : 'Solicitação concluída com Sucesso. Aguarde aprovação.';
    if (await this.dialog.save('Favor selecionar o horário'))
      void this.messages.presentToast(done, 'success');
  };

  /** The id of the manager who decides on the request. 0 if the user has no manager. */
  private getDecidingManagerId() {
    const managerId = this.managerId();
    return managerId ? of(managerId) : this.reportingLine.getManagerId();
  }
}
