import { Component, computed, inject, input } from '@angular/core';
import { required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { toServerDateFormat, toYearMonthDay } from '../../../records/day';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { serverMessageOr } from '../../../services/server/server-errors';
import { FactRow } from '../../../shared/fact-row';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import type { TeamTreeNode } from '../../../shared/requests/team-tree';
import { ui } from '../../../shared/ui';
import { MemberCard } from '../member-card';
import type { BatidaAlteracaoTO, MissingPunch } from '../records';
import { NewestRequests } from '../time-card-requests';

/** The form in which employees request to add a missing punch. Managers can add the punch for a team member. */
@Component({
  selector: 'page-time-card-batida-form',
  imports: [ui, formUi, DateField, FactRow, MemberCard, TranslatePipe],
  providers: [formDialog],
  template: `
    <app-form-header heading="Alt. na Batida" saveLabel="Salvar" explainsErrors [save]="save" />
    <ion-content>
      @if (selectedUser(); as member) {
        <app-member-card heading="Solicitar para" [user]="member" />
        <ion-list-header>{{ 'Informações Gerais' | translate }}</ion-list-header>
      }
      <section class="card">
        <app-fact-row label="Dia">{{ formattedPunchDay() }}</app-fact-row>
      </section>
      <section class="card fields">
        <app-date-field
          onlyHour
          [formField]="form.horario"
          [label]="isEntryPunchMissing() ? 'Horário de entrada' : 'Horário de saída'"
          placeholder="Selecione o horário da batida"
          [startAt]="batida()?.otherPunchTime"
        />
      </section>
    </ion-content>
  `,
})
export class TimeCardBatidaFormPage {
  readonly batida = input<MissingPunch>();
  /** The team member for whom a manager enters the punch. Undefined if users request a punch for themselves. */
  readonly selectedUser = input<TeamTreeNode>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly newestRequests = inject(NewestRequests);

  protected readonly formattedPunchDay = computed(() => dayjs(this.batida()?.day).format('DD/MMM/YYYY'));
  protected readonly isEntryPunchMissing = computed(() => this.batida()?.ordemBatida === '1');

  protected readonly form = this.dialog.createForm({
    value: { horario: '' },
    rules: (fields) => {
      required(fields.horario);
      validate(fields.horario, ({ value }) => {
        const message = this.getPunchOrderError(value());
        return message ? { kind: 'order', message } : undefined;
      });
    },
    parentId: () => [this.batida()?.userId, this.batida()?.day, this.batida()?.ordemBatida].join(' '),
    send: ({ horario }) => {
      const { userId, userManagerId, day = '', ordemBatida } = this.batida() ?? {};
      const [horaBatida, minutoBatida] = horario.split(':');
      return this.api.send(
        'POST',
        this.selectedUser() ? '/timeCard/batida/alteracao/byManager/' : '/timeCard/batida/alteracao/',
        { userId, userManagerId, dataBatida: toServerDateFormat(day), ordemBatida, horaBatida, minutoBatida },
      );
    },
    record: {
      load: (id) => this.api.get<BatidaAlteracaoTO>(path`/timeCard/batida/alteracao/${id}`),
      read: ({ user, dataBatida, ordemBatida, horario }) => {
        const { userId, day, ordemBatida: order } = this.batida() ?? {};
        const isSamePunch =
          user?.id === userId && toYearMonthDay(dataBatida) === day && String(ordemBatida) === order;
        return { horario: isSamePunch ? horario : null };
      },
    },
    duplicateCheck: () => this.newestRequests.loadRequestsOfType('ALTERAR_BATIDA', !!this.selectedUser()),
    withdraw: ({ id, status }) =>
      status === 'Pendente'
        ? this.api.send('DELETE', path`/timeCard/batida/alteracao/cancelar/${id}`)
        : undefined,
    failureMessage: serverMessageOr('Erro ao solicitar ajuste na batida'),
  });

  protected readonly save = async (): Promise<void> => {
    const problem =
      this.getPunchOrderError(this.form.horario().value()) ?? 'Favor preencher os campos obrigatórios';
    const done = this.selectedUser() ? 'Batida inserida com sucesso' : 'Solicitação concluída com Sucesso';
    if (await this.dialog.save(problem)) void this.messages.presentToast(done, 'success');
  };

  /** Returns an error if the user would arrive after leaving. Times in the format "HH:mm" can be compared as texts. */
  private getPunchOrderError(typedTime: string): string | undefined {
    const { otherPunchTime = '' } = this.batida() ?? {};
    if (!typedTime || !otherPunchTime) return undefined;
    if (this.isEntryPunchMissing() && typedTime >= otherPunchTime)
      return this.messages.translate('A hora da batida é maior que {{time}}', { time: otherPunchTime });
    if (!this.isEntryPunchMissing() && typedTime <= otherPunchTime)
      return this.messages.translate('A hora da batida é menor que {{time}}', { time: otherPunchTime });
    return undefined;
  }
}
