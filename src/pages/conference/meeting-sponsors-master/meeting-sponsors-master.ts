import { Component, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { businessOutline } from 'ionicons/icons';
import { of, switchMap } from 'rxjs';
import { Api, path } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import { loadFirstConferenceTrack } from '../first-conference-track';
import type { MeetingSponsorCategoryTO } from '../records';

addIcons({ businessOutline });

/** The sponsors of a conference, grouped by category. */
@Component({
  selector: 'page-meeting-sponsors-master',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PersonRow, PodHeader],
  template: `
    <app-pod-header page="MeetingSponsorsMaster" />
    <app-list-content [list]="categories">
      <ng-container *row="let category of categories">
        <ion-list-header>{{ category.title }}</ion-list-header>
        <ion-list class="card">
          @for (sponsor of category.listMeetingSponsor; track sponsor.id) {
            @if (sponsor.user; as user) {
              <app-person-row [user]="user" [button]="false" defaultPicture="assets/img/company.svg" />
            }
          }
        </ion-list>
      </ng-container>
      <app-empty-card icon="business-outline" heading="Nenhum Patrocinador disponível" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
})
export class MeetingSponsorsMaster {
  private readonly api = inject(Api);

  protected readonly categories = new PagedList<MeetingSponsorCategoryTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () =>
      loadFirstConferenceTrack(this.api).pipe(
        switchMap((meeting) =>
          meeting
            ? this.api.getList<MeetingSponsorCategoryTO>(path`/meeting/sponsor/category/list/${meeting.id}`)
            : of([]),
        ),
      ),
    { key: ({ title }) => title, skipsRefreshOnReturn: true },
  );
}
