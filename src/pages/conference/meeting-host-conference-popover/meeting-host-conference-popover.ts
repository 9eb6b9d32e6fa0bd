import { Component, inject, input } from '@angular/core';
import { Api, path } from '../../../services/server/api';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { PopoverList } from '../../../shared/lists/popover-list';
import type { MeetingConferenceTO, MeetingSlotTO } from '../records';

/** A popover to choose one of the sessions that begin at the same hour. */
@Component({
  selector: 'page-meeting-host-conference-popover',
  imports: [PopoverList],
  template: `
    <app-popover-list
      heading="Selecione o Horário"
      emptyText="Nenhum Conteúdo disponível"
      [list]="sessions"
      [toName]="getSessionTitle"
    />
  `,
})
export class MeetingHostConferencePopoverPage {
  readonly slot = input<MeetingSlotTO>();

  private readonly api = inject(Api);
  protected readonly sessions = new PagedList<MeetingConferenceTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get(path`/meeting/host/conference/hourGroup/${this.slot()?.hourGroup ?? 0}/list`),
  );
  protected readonly getSessionTitle = ({ meetingConferenceType }: MeetingConferenceTO) =>
    meetingConferenceType?.title;
}
