import { Component, computed, inject, input, type Signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { forkJoin, map, tap } from 'rxjs';
import { getToday, toDateFieldValue } from '../../../records/day';
import type { KeywordTO, UserTO } from '../../../records/records';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr, isServerUnreachableError } from '../../../services/server/server-errors';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { LoadStatus } from '../../../shared/lists/load-status';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { ConnectSlotTO, MeetingTO } from '../records';

/** Converts a free time slot from the server. The times are in the company's time zone. */
function toFreeMeetingSlot(day: string, { startHourString, endHourString }: ConnectSlotTO) {
  // Some servers return "9:30" instead of "09:30".
  const [startTime, endTime] = [startHourString, endHourString].map((hour) => hour.padStart(5, '0'));
  const start = `${day}T${startTime}:00-03:00`;
  // A slot that ends at midnight ends on the next day.
  const endDay = endTime > startTime ? day : dayjs(day).add(1, 'day').format('YYYY-MM-DD');
  const end = `${endDay}T${endTime}:00-03:00`;
  const isElsewhere = new Date(start).getTimezoneOffset() !== 180;
  return { start, end, text: `${startHourString} até ${endHourString}`, isElsewhere };
}

type FreeSlot = ReturnType<typeof toFreeMeetingSlot>;

/** Form in which the user asks a colleague for a meeting in one of the colleague's free slots. */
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

  protected readonly today = getToday();
  protected readonly form = this.dialog.createForm({
    value: { title: '', description: '', location: '', day: '', start: '' },
    rules: (fields) => {
      requireText(fields.title, { shortest: 3 });
      requireText(fields.description, { shortest: 3 });
      required(fields.day);
      required(fields.start);
      // The selected time is no longer free if another meeting has been booked, or if the user has changed the day.
      validate(fields.start, () => (this.selectedSlot() ? undefined : { kind: 'taken' }));
    },
    parentId: () => this.selectedUser().id,
    send: ({ title, description, location, start }) =>
      this.api
        .send('POST', path`/events/scheduleConnection/${this.selectedUser().id}`, {
          id: 0,
          title,
          description,
          location,
          requireConfirmation: true,
          startDate: start,
          endDate: this.selectedSlot()?.end,
          keywords: [this.selectedKeyword()],
        })
        .pipe(
          tap({
            error: (error) => {
              // If the server rejects the meeting, the selected time may no longer be free, so the free times are
              // loaded again.
              if (!isServerUnreachableError(error)) this.freeSlots.reload();
            },
          }),
        ),
    record: {
      read: ({ title, description, location, startDateString }: MeetingTO) => ({
        title,
        description,
        location,
        start: toDateFieldValue(startDateString),
      }),
    },
    duplicateCheck: () =>
      forkJoin([true, false].map((today) => this.api.getList<MeetingTO>('/events/listAll', { today }))).pipe(
        map((lists) =>
          lists.flat().filter(({ shortMeetingResourceType: kind }) => kind === 'meetingConnect'),
        ),
      ),
    failureMessage: errorMessageOr('Erro ao agendar reunião.'),
  });
  private readonly formValue = this.form().value;

  protected readonly freeSlots = rxResource({
    params: () => this.formValue().day || undefined,
    stream: ({ params: day }) => {
      const query = { dateConnect: Date.parse(day), userConnect: this.selectedUser().id };
      return this.api.getList<ConnectSlotTO>('/events/list/connect/date', query).pipe(
        map((slots) => slots.map((slot) => toFreeMeetingSlot(day, slot))),
        tap({
          next: ({ length }) => {
            const noSlotsText =
              'Não há horários disponíveis para agendamento. Tente novamente escolhendo outro dia.';
            if (!length) void this.messages.presentToast(noSlotsText, 'danger');
          },
          error: () => {
            const errorText =
              'Erro ao agendar reunião. Verifique se você já agendou com o convidado em questão.';
            void this.messages.presentToast(errorText, 'danger');
          },
        }),
      );
    },
  });
  private readonly selectedSlot: Signal<FreeSlot | undefined> = computed(() =>
    (this.freeSlots.hasValue() ? this.freeSlots.value() : []).find(
      ({ start }) => start === this.formValue().start,
    ),
  );

  protected readonly save = async (): Promise<void> => {
    if (await this.dialog.save())
      void this.messages.presentToast('Reunião solicitada com sucesso. Aguarde resposta.', 'success');
  };
}
