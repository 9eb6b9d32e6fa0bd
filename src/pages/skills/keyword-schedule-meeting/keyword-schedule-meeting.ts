import { Component, computed, inject, input, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { form, required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { map, tap } from 'rxjs';
import { Api, path } from '../../../services/api';
import { reasonOr } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { DateField } from '../../../shared/date-field';
import { today } from '../../../shared/day';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/require-text';
import { LoadStatus } from '../../../shared/load-status';
import { PersonNamePipe } from '../../../shared/name-pipes';
import { PersonRow } from '../../../shared/person-row';
import type { KeywordTO, UserTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';
import type { ConnectSlotTO } from '../records';

/** Hours are those of the company's clock, wherever the device is. */
function readSlot(day: string, { startHourString, endHourString }: ConnectSlotTO) {
  const [start, end] = [startHourString, endHourString].map((hour) => `${day}T${hour}:00-03:00`);
  const isElsewhere = new Date(start).getTimezoneOffset() !== 180;
  return { start, end, text: `${startHourString} até ${endHourString}`, isElsewhere };
}

/** Asks a colleague for a meeting in one of their free slots. */
@Component({
  selector: 'page-keyword-schedule-meeting',
  imports: [ui, formUi, DateField, LoadStatus, PersonNamePipe, PersonRow, TranslatePipe],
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
  private readonly meeting = signal({ title: '', description: '', location: '', day: '', start: '' });
  protected readonly form = form(this.meeting, (fields) => {
    requireText(fields.title, { shortest: 3 });
    requireText(fields.description, { shortest: 3 });
    required(fields.day);
    required(fields.start);
    // Another day has other slots, and somebody else may take one.
    validate(fields.start, () => (this.slot() ? undefined : { kind: 'taken' }));
  });

  protected readonly slots = rxResource({
    params: () => this.meeting().day || undefined,
    stream: ({ params: day }) => {
      const query = { dateConnect: Date.parse(day), userConnect: this.selectedUser().id };
      return this.api.get<ConnectSlotTO[] | null>('/events/list/connect/date', query).pipe(
        map((slots) => (slots ?? []).map((slot) => readSlot(day, slot))),
        tap((slots) => {
          if (!slots.length)
            void this.messages.presentToast(
              'Não há horários disponíveis para agendamento. Tente novamente escolhendo outro dia.',
              'danger',
            );
        }),
      );
    },
  });
  private readonly slot = computed(
    () => this.slots.hasValue() && this.slots.value().find(({ start }) => start === this.meeting().start),
  );

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const slot = this.slot();
    if (!slot) return;
    const { title, description, location } = this.meeting();
    const body = {
      id: 0,
      title,
      description,
      location,
      requireConfirmation: true,
      startDate: slot.start,
      endDate: slot.end,
      keywords: [this.selectedKeyword()],
    };
    const isSent = await this.dialog.send(
      this.api.send('POST', path`/events/scheduleConnection/${this.selectedUser().id}`, body),
      reasonOr('Erro ao agendar reunião.'),
    );
    if (isSent)
      void this.messages.presentToast('Reunião solicitada com sucesso. Aguarde resposta.', 'success');
    // Somebody else may have taken the slot.
    else this.slots.reload();
  }
}
