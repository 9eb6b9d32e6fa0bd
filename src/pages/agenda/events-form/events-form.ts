import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, effect, inject, input } from '@angular/core';
import { applyWhen, maxLength, required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { time } from 'ionicons/icons';
import { forkJoin, map } from 'rxjs';
import { getToday } from '../../../records/day';
import { parseRecordId } from '../../../records/parse-id';
import type { KeywordTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { type Audience, AudienceField, requireAtLeastOneGroup } from '../../../shared/form/audience-field';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { requireEndAfterStart } from '../../../shared/form/rules/require-order';
import { requireText } from '../../../shared/form/rules/require-text';
import { DescriptionField } from '../../../shared/form/text-editor/description-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import { keepHtmlIfTextUnchanged, striptags, toEditableText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import {
  type EventPeriod,
  getEventEndForNewStart,
  isOnlyStartCorrected,
  toAllDayOrTimedPeriod,
  toDisplayedEventDate,
  toEventPeriodForServer,
} from '../event-period';
import type { EventTO } from '../records';

addIcons({ time });

/** The maximum number of characters, not counting HTML tags. */
const MAX_EVENT_DESCRIPTION_LENGTH = 500;

/** The form for creating or editing an event of the company or of a work group. */
@Component({
  selector: 'page-events-form',
  imports: [
    ui,
    formUi,
    AudienceField,
    DateField,
    DescriptionField,
    KeywordField,
    NgTemplateOutlet,
    ToggleField,
    TranslatePipe,
  ],
  providers: [formDialog],
  templateUrl: './events-form.html',
})
export class EventsFormPage {
  /** If the group is missing or 0, the event is for the whole company. */
  readonly workGroupId = input<number | string>();
  /** The id of the event to edit. If it is missing, the form creates a new event. */
  readonly eventId = input<number>();

  private readonly api = inject(Api);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  private readonly dialog = inject(FormDialog);
  protected readonly form = this.dialog.createForm({
    value: {
      title: '',
      description: '',
      location: '',
      sendPush: true,
      startDate: getToday(),
      endDate: getToday(),
      dayEvent: true,
      keywords: [] as readonly KeywordTO[],
      audience: null as Audience,
    },
    rules: (fields) => {
      requireText(fields.title, { message: 'Preencha o campo do Título', longest: 30 });
      // An existing description is checked only if the user changes it. Descriptions from the company's website may be
      // longer than this form allows.
      applyWhen(
        fields.description,
        ({ state }) => !this.eventId() || state.dirty(),
        (text) => {
          requireText(text, { message: 'Preencha o campo da Descrição' });
          validate(text, ({ value }) =>
            striptags(value()).length > MAX_EVENT_DESCRIPTION_LENGTH
              ? { kind: 'maxLength', maxLength: MAX_EVENT_DESCRIPTION_LENGTH }
              : undefined,
          );
        },
      );
      maxLength(fields.location, 50);
      required(fields.startDate);
      required(fields.endDate);
      requireEndAfterStart(fields.startDate, fields.endDate);
      requireAtLeastOneGroup(fields.audience);
    },
    parentId: () => this.groupId(),
    record: {
      id: () => this.eventId(),
      load: (id) => this.api.get<EventTO>(path`/events/${id}`),
      isFinalOnceSaved: () => !!this.groupId(),
      read: (event) => ({
        title: event.title ?? '',
        description: toEditableText(event.description ?? ''),
        location: event.location ?? '',
        sendPush: event.sendPush ?? false,
        startDate: toDisplayedEventDate(event, event.startDateString),
        endDate: toDisplayedEventDate(event, event.endDateString),
        dayEvent: event.dayEvent ?? false,
        keywords: event.keywords ?? [],
        audience: event.wrapperList?.length ? event.wrapperList : null,
      }),
    },
    send: ({ title, location, dayEvent, audience, ...event }, stored) => {
      const groupId = this.groupId();
      const { startDate, endDate } = toEventPeriodForServer(event, dayEvent);
      const description = keepHtmlIfTextUnchanged(event.description, stored?.description);
      const commonFields = { title, location, description, dayEvent, startDate, endDate };
      if (groupId) return this.api.send('POST', path`/events/workGroup/${groupId}`, commonFields);
      return this.api.send('POST', '/events/', {
        ...event,
        ...commonFields,
        // The server expects an empty text as the id of a new event.
        id: stored?.id ?? '',
        startHour: startDate,
        endHour: endDate,
        publicEvent: !audience,
        wrapperList: audience ?? [],
        keywordIds: event.keywords.map(({ id }) => id),
      });
    },
    duplicateCheck: () => {
      const groupId = this.groupId();
      const list = groupId ? path`/events/list/group/${groupId}` : '/events/listAll';
      // The new event may be in the list of today's events or in the list of later events.
      return forkJoin([true, false].map((today) => this.api.getList<EventTO>(list, { today }))).pipe(
        map((lists) =>
          lists.flat().filter(({ shortMeetingResourceType: kind = 'event' }) => kind === 'event'),
        ),
      );
    },
  });
  private readonly formValue = this.form().value;

  /** The earliest day that the user can select: today, or the form's current start date if that day has passed. */
  protected readonly earliestSelectableStartDay = computed(
    () => [getToday(), this.formValue().startDate.slice(0, 10)].filter(Boolean).sort()[0],
  );
  /** The start and end times that the event gets when the user turns off "Dia Inteiro" (all day). */
  private clockTimes: EventPeriod = {
    startDate: dayjs().format(),
    endDate: dayjs().add(30, 'minute').format(),
  };
  /**
   * The start and end when the form was loaded, or when the user last changed the end. Each new end is computed from this
   * period. So after a mistyped start, the corrected start leads to the same end as if it had been typed at once.
   */
  private chosenPeriod: EventPeriod = { startDate: getToday(), endDate: getToday() };

  constructor() {
    const loading = effect(() => {
      if (!this.dialog.isFormLoaded()) return;
      loading.destroy();
      this.rememberChosenEnd(this.formValue().endDate);
    });
  }

  protected convertDatesToAllDayOrTimed(isDayEvent: boolean): void {
    const { startDate, endDate } = this.formValue();
    if (isDayEvent) this.clockTimes = { startDate, endDate };
    this.formValue.update((event) => ({
      ...event,
      ...toAllDayOrTimedPeriod(event, isDayEvent, this.clockTimes),
    }));
    this.rememberChosenEnd(this.formValue().endDate);
  }

  protected rememberChosenEnd(endDate: string): void {
    this.chosenPeriod = { startDate: this.formValue().startDate || this.chosenPeriod.startDate, endDate };
  }

  /**
   * Moves the end with the start, until the user has chosen an end. An event that starts and ends on the same day still
   * moves to another day as a whole. The end of a published event stays if only the start was corrected.
   */
  protected moveEndDateWithStartDate(startDate: string): void {
    const end = this.form.endDate();
    const isRefused = end.errors().some(({ kind }) => kind === 'date');
    if (!startDate || isRefused) return;
    const { dayEvent } = this.formValue();
    const { startDate: chosenStart, endDate: chosenEnd } = this.chosenPeriod;
    const isSameDay = dayjs(startDate).isSame(chosenStart, 'day');
    const keepsEnd = end.dirty()
      ? isSameDay || !dayjs(chosenEnd).isSame(chosenStart, 'day')
      : !!this.eventId() && isOnlyStartCorrected(this.chosenPeriod, startDate, dayEvent);
    // The user has typed both hours, so the event keeps them when it moves to another day.
    if (end.dirty() && isSameDay && dayjs(chosenEnd).isAfter(startDate))
      this.chosenPeriod = { startDate, endDate: chosenEnd };
    const endDate = keepsEnd ? chosenEnd : getEventEndForNewStart(this.chosenPeriod, startDate, dayEvent);
    this.formValue.update((event) => ({ ...event, endDate }));
  }
}
