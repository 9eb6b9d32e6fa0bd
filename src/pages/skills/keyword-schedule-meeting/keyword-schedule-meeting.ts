import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { form, minLength, required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { tap } from 'rxjs';
import { Api, path } from '../../../services/api';
import { serverMessageOr } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { DateField } from '../../../shared/date-field';
import { today } from '../../../shared/day';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { LoadStatus } from '../../../shared/load-status';
import { PersonRow } from '../../../shared/person-row';
import type { KeywordTO, UserTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';
import type { ConnectSlotTO } from '../records';

/** Asks a colleague for a meeting in one of their free slots. */
@Component({
  selector: 'page-keyword-schedule-meeting',
  imports: [ui, formUi, DateField, LoadStatus, PersonRow, TranslatePipe],
  providers: [formDialog],
  templateUrl: './keyword-schedule-meeting.html',
})
export class KeywordScheduleMeetingPage {
  readonly selectedUser = input.required<UserTO>();
  readonly selectedKeyword = input.required<KeywordTO>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);

  protected readonly today = today();
  private readonly meeting = signal({ title: '', description: '', location: '', day: '' });
  protected readonly form = form(this.meeting, (fields) => {
    required(fields.title);
    minLength(fields.title, 3);
    required(fields.description);
    minLength(fields.description, 3);
    required(fields.day);
  });

  private readonly day = computed(() => this.meeting().day || undefined);
  protected readonly slots = rxResource({
    params: () => this.day(),
    stream: ({ params: day }) =>
      this.api
        .get<ConnectSlotTO[]>('/events/list/connect/date', {
          dateConnect: Date.parse(day),
          userConnect: this.selectedUser().id,
        })
        .pipe(
          tap((slots) => {
            if (!slots.length)
              void this.messages.presentToast(
                'Não há horários disponíveis para agendamento. Tente novamente escolhendo outro dia.',
                'danger',
              );
          }),
        ),
  });
  /** Of the chosen day only. */
  protected readonly slot = linkedSignal<string | undefined, ConnectSlotTO | undefined>({
    source: this.day,
    computation: () => undefined,
  });

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const [slot, { day, ...texts }] = [this.slot(), this.meeting()];
    if (!slot) return this.messages.presentToast('Escolha um horário', 'danger');
    // The slots are hours of the company's clock.
    const at = (hour: string) => `${day}T${hour}:00-03:00`;
    const body = {
      id: 0,
      ...texts,
      requireConfirmation: true,
      startDate: at(slot.startHourString),
      endDate: at(slot.endHourString),
      keywords: [this.selectedKeyword()],
    };
    const isSent = await this.dialog.send(
      this.api.send('POST', path`/events/scheduleConnection/${this.selectedUser().id}`, body),
      serverMessageOr('Erro ao agendar reunião.'),
    );
    if (isSent)
      void this.messages.presentToast('Reunião solicitada com sucesso. Aguarde resposta.', 'success');
    // Somebody else may have taken the slot.
    else this.slots.reload();
  }
}
