import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { applyWhen, form, maxLength, required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { notifications, notificationsOff, time } from 'ionicons/icons';
import { Api, path } from '../../../services/api';
import { DateField } from '../../../shared/date-field';
import { today } from '../../../shared/day';
import { AudienceField, audienceRule } from '../../../shared/form/audience-field';
import { FormDialog, formDialog, showErrors } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import { requireText } from '../../../shared/form/require-text';
import type { KeywordTO, TargetAudienceTO } from '../../../shared/records';
import { typedText } from '../../../shared/safe-html';
import { ui } from '../../../shared/ui';
import { wholeId } from '../../../shared/whole-id';
import { followStart, type Period, periodForServer, shownDate, switchHours } from '../period';
import type { EventTO } from '../records';

addIcons({ notifications, notificationsOff, time });

/** Creates an event of the company or of a work group, or changes one. */
@Component({
  selector: 'page-events-form',
  imports: [ui, formUi, AudienceField, DateField, KeywordField, NgTemplateOutlet, ToggleField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './events-form.html',
})
export class EventsFormPage implements OnInit {
  /** Missing and 0 mean the whole company. */
  readonly workGroupId = input<number | string>();
  /** The event to edit. */
  readonly eventId = input<number>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);

  protected readonly firstDay = signal(today());
  protected readonly groupId = computed(() => wholeId(this.workGroupId()) || undefined);
  /** The event to edit, with its description as it came and as the form shows it. */
  private readonly loaded = signal<{ id: number; html: string; text: string } | undefined>(undefined);
  /** The clock times that an event has once it does not last all day. */
  private clocks: Period = { startDate: dayjs().format(), endDate: dayjs().add(30, 'minute').format() };

  private readonly event = signal({
    title: '',
    description: '',
    location: '',
    sendPush: true,
    startDate: this.firstDay(),
    endDate: this.firstDay(),
    publicEvent: true,
    dayEvent: true,
    keywords: [] as readonly KeywordTO[],
    wrapperList: [] as readonly TargetAudienceTO[],
  });
  protected readonly form = form(this.event, (fields) => {
    requireText(fields.title, { message: 'Preencha o campo do Título', longest: 30 });
    // Web pages write longer ones, and some that are only a picture.
    applyWhen(
      fields.description,
      ({ value }) => value() !== this.loaded()?.text,
      (text) => requireText(text, { message: 'Preencha o campo da Descrição', longest: 500 }),
    );
    maxLength(fields.location, 50);
    required(fields.startDate);
    required(fields.endDate);
    validate(fields.endDate, ({ value, valueOf }) =>
      dayjs(value()).isBefore(valueOf(fields.startDate))
        ? { kind: 'order', message: 'O término não pode ser antes do início' }
        : undefined,
    );
    audienceRule(fields.wrapperList, fields.publicEvent);
  });

  ngOnInit(): void {
    const id = wholeId(this.eventId());
    if (id) void this.load(id);
  }

  protected switchHours(toDays: boolean): void {
    const { startDate, endDate } = this.event();
    if (toDays) this.clocks = { startDate, endDate };
    this.event.update((event) => ({ ...event, ...switchHours(event, toDays, this.clocks) }));
  }

  protected followStart(startDate: string): void {
    this.event.update((event) => ({
      ...event,
      endDate: startDate ? followStart({ ...event, startDate }, event.dayEvent) : event.endDate,
    }));
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const groupId = this.groupId();
    const event = this.event();
    const { title, location, dayEvent, keywords, wrapperList, sendPush, publicEvent } = event;
    const loaded = this.loaded();
    // Markup that nobody has touched goes back as it came.
    const description = loaded?.text === event.description ? loaded.html : event.description;
    const { startDate, endDate } = periodForServer(event, dayEvent);
    const request = groupId
      ? this.api.send('POST', path`/events/workGroup/${groupId}`, {
          title,
          location,
          description,
          dayEvent,
          startDate,
          endDate,
        })
      : this.api.send('POST', '/events/', {
          // An empty text stands for a new event.
          id: loaded?.id ?? '',
          title,
          description,
          location,
          sendPush,
          startDate,
          startHour: startDate,
          endDate,
          endHour: endDate,
          publicEvent,
          dayEvent,
          keywords,
          keywordIds: keywords.map(({ id }) => id),
          wrapperList,
        });
    await this.dialog.send(request);
  }

  private async load(id: number): Promise<void> {
    const event = await this.dialog.load(this.api.get<EventTO>(path`/events/${id}`));
    if (!event) return;
    const { title = '', location = '', dayEvent = false, sendPush = false, keywords, wrapperList } = event;
    const html = event.description ?? '';
    const description = typedText(html);
    const startDate = shownDate(event, event.startDateString);
    // What has begun already must not begin today because somebody looked at the date.
    if (startDate) this.firstDay.set([this.firstDay(), startDate.slice(0, 10)].sort()[0]);
    this.loaded.set({ id: event.id, html, text: description });
    this.event.set({
      title,
      description,
      location,
      sendPush,
      dayEvent,
      startDate,
      endDate: shownDate(event, event.endDateString),
      publicEvent: !wrapperList?.length,
      keywords: keywords ?? [],
      wrapperList: wrapperList ?? [],
    });
    // It may come from elsewhere, where other rules hold.
    showErrors(this.form);
  }
}
