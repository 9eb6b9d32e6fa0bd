import { Component, computed, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { calendarOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/server/api';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { MeetingConferenceTO, MeetingTO } from '../records';

addIcons({ calendarOutline });

/** The conference sessions of one day. */
@Component({
  selector: 'app-programme-day',
  imports: [ui, EmptyCard, ListStatus],
  template: `
    <ion-list-header>{{ meeting().title }}</ion-list-header>
    <ion-list class="card">
      <ion-item *row="let session of sessions" button [detail]="false" (click)="openSession(session)">
        <ion-label class="ion-text-wrap">
          <h3>{{ session.meetingConferenceType?.title }}</h3>
          <p>{{ session.start }} - {{ session.end }}</p>
          <p>{{ session.meetingConferenceType?.location }}</p>
        </ion-label>
      </ion-item>
    </ion-list>
    <app-list-status [list]="sessions">
      <app-empty-card icon="calendar-outline" heading="Nenhum Conteúdo disponível" />
    </app-list-status>
  `,
  styles: `
    :host {
      display: block;
    }
    :host([hidden]) {
      display: none;
    }
  `,
})
export class ProgrammeDay {
  readonly meeting = input.required<MeetingTO>();
  /** The field `milliseconds` of a `MeetingSlotDateTO`. Server calls identify the day by this number. */
  readonly date = input.required<number>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  /** A refresh creates a new `meeting` object with the same id. The sessions only reload if the id changes. */
  private readonly meetingId = computed(() => this.meeting().id);
  protected readonly sessions = new PagedList<MeetingConferenceTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => this.api.get(path`/meeting/${this.meetingId()}/conference/list`, { date: this.date() }),
    { skipsRefreshOnReturn: true },
  );

  protected openSession(selectedConference: MeetingConferenceTO): void {
    void this.navigation.push('MeetingConferenceDetailPage', {
      selectedConference,
      selectedMeeting: this.meeting(),
    });
  }
}
