import { Component, inject, linkedSignal, signal } from '@angular/core';
import { addIcons } from 'ionicons';
import { calendarOutline } from 'ionicons/icons';
import { of, switchMap, tap } from 'rxjs';
import { Api, path } from '../../../services/server/api';
import { PodHeader } from '../../../shared/headers/pod-header';
import { scrollPageToTop } from '../../../shared/headers/scroll-page-to-top';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { loadFirstConferenceTrack } from '../first-conference-track';
import type { MeetingSlotDateTO, MeetingTO } from '../records';
import { ProgrammeDay } from './programme-day';

addIcons({ calendarOutline });

/** The programme of a conference, with the sessions of each day. */
@Component({
  selector: 'page-meeting-conference-catalog',
  imports: [ui, EmptyCard, ListStatus, PodHeader, ProgrammeDay],
  template: `
    <app-pod-header page="MeetingConferenceCatalog">
      @if (days.rows().length) {
        <ion-toolbar>
          <ion-segment scrollable [value]="selectedDate()" (ionChange)="chooseDay($event.target)">
            <!-- eslint-disable-next-line no-restricted-syntax -- A conference has only a few days. -->
            @for (day of days.rows(); track day.milliseconds) {
              <ion-segment-button [value]="day.milliseconds"
                >{{ day.day }}/{{ day.month }}</ion-segment-button
              >
            }
          </ion-segment>
        </ion-toolbar>
      }
    </app-pod-header>
    <ion-content>
      <app-list-status [list]="days">
        <app-empty-card icon="calendar-outline" heading="Nenhum Conteúdo disponível" />
      </app-list-status>
      @if (meeting(); as meeting) {
        <!-- eslint-disable-next-line no-restricted-syntax -- All days load at once: changing the day needs no request. -->
        @for (day of days.rows(); track day.milliseconds) {
          <app-programme-day
            [hidden]="day.milliseconds !== selectedDate()"
            [meeting]="meeting"
            [date]="day.milliseconds"
          />
        }
      }
    </ion-content>
  `,
})
export class MeetingConferenceCatalog {
  private readonly api = inject(Api);

  protected readonly meeting = signal<MeetingTO | undefined>(undefined);
  protected readonly days = new PagedList<MeetingSlotDateTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () =>
      loadFirstConferenceTrack(this.api).pipe(
        tap((meeting) => this.meeting.set(meeting)),
        switchMap((meeting) =>
          meeting ? this.api.getList<MeetingSlotDateTO>(path`/meeting/${meeting.id}/slot/date/list`) : of([]),
        ),
      ),
    { key: ({ milliseconds }) => milliseconds, skipsRefreshOnReturn: true },
  );
  /** The day that the user has chosen. The first day is chosen automatically. */
  protected readonly selectedDate = linkedSignal<number[], number | undefined>({
    source: () => this.days.rows().map(({ milliseconds }) => milliseconds),
    computation: (dates, before) => dates.find((date) => date === before?.value) ?? dates.at(0),
  });

  protected chooseDay(segment: HTMLIonSegmentElement): void {
    this.selectedDate.set(Number(segment.value));
    scrollPageToTop(segment);
  }
}
