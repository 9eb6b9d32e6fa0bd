import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { Api, path } from '../../../services/server/api';
import { FactRow } from '../../../shared/fact-row';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { StatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import {
  getGuestName,
  type MeetingAppointmentTO,
  type MeetingConferenceTO,
  presenceBadges,
} from '../records';

/** The details of a session that is taking place now, with its speakers and the presence of its guests. */
@Component({
  selector: 'page-meeting-whats-on-detail',
  imports: [ui, DetailHeader, FactRow, JobTitlePipe, ListStatus, PersonRow, StatusBadge, TranslatePipe],
  template: `
    <app-detail-header heading="Descrição do Conteúdo" />
    <ion-content>
      @if (conference(); as session) {
        <section class="card">
          <h1>{{ session.meetingConferenceType?.title }}</h1>
          <app-fact-row label="Categoria">{{ session.meetingConferenceType?.category }}</app-fact-row>
          <app-fact-row label="Data">
            {{ session.labelDate }}: {{ session.start }} - {{ session.end }}
          </app-fact-row>
          <app-fact-row label="Local">{{ session.location }}</app-fact-row>
        </section>
        @if (session.speakers?.length) {
          <ion-list-header>{{ 'Palestranstes' | translate }}</ion-list-header>
          <ion-list class="card">
            @for (speaker of session.speakers; track speaker.id) {
              <app-person-row
                [user]="speaker"
                [alternativeName]="getGuestName(speaker)"
                (click)="navigation.push('DirectoryDetail', { selectedUser: speaker })"
              >
                <p>{{ speaker.company | jobTitle }}</p>
                <p>{{ speaker.jobTitle | jobTitle }}</p>
              </app-person-row>
            }
          </ion-list>
        }
      }
      <ion-list-header>{{ 'Particiantes' | translate }}</ion-list-header>
      <ion-list class="card">
        <ng-container *row="let appointment of participants">
          @if (appointment.meetingInvitee?.user; as user) {
            <app-person-row
              keepsNameCapitals
              [user]="user"
              [alternativeName]="getGuestName(user)"
              (click)="navigation.push('DirectoryDetail', { selectedUser: user })"
            >
              <app-status-badge [status]="appointment.status" [statusTable]="presenceBadges" />
            </app-person-row>
          }
        </ng-container>
      </ion-list>
      <app-list-status [list]="participants">
        <section class="card none">{{ 'Não há Participantes Agendados' | translate }}</section>
      </app-list-status>
    </ion-content>
  `,
  styles: `
    h1 {
      padding: 16px 16px 4px;
    }
    .none {
      padding: 16px;
      color: var(--muted);
    }
  `,
})
export class MeetingWhatsOnDetail {
  readonly conference = input<MeetingConferenceTO>();

  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);
  protected readonly getGuestName = getGuestName;
  protected readonly presenceBadges = presenceBadges;
  protected readonly participants = new PagedList<MeetingAppointmentTO>(PAGE_SIZE_FOR_ALL_ROWS, () => {
    const session = this.conference();
    return session && this.api.get(path`/meeting/host/conference/${session.id}`);
  });

  constructor() {
    repeatWhilePageIsVisible(() => this.participants.refresh());
  }
}
