import { Component, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Api } from '../../../services/server/api';
import { SegmentHeader } from '../../../shared/headers/segment-header';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { AnswerAvaliationTO } from '../records';
import { AnswerCharts } from './answer-charts';

/** Charts of how guests and sponsors have evaluated their meetings. */
@Component({
  selector: 'page-meeting-avaliation-dashboard',
  imports: [ui, AnswerCharts, ListStatus, SegmentHeader, TranslatePipe],
  template: `
    <app-segment-header heading="Avaliações" [(range)]="range">
      <ion-segment-button value="myEval">{{ 'Avaliações' | translate }}</ion-segment-button>
      <ion-segment-button value="SponsorEval">{{ 'Avaliado' | translate }}</ion-segment-button>
    </app-segment-header>
    <ion-content>
      <app-list-status [list]="answers" />
      @if (answers.state() === 'loaded') {
        <app-answer-charts
          side="my"
          heading="Avaliações"
          emptyText="Você não realizou avaliações"
          peopleHeading="Patrocinadores avaliados"
          [hidden]="range() !== 'myEval'"
          [meetingId]="meetingId()"
          [answers]="answers.rows()"
        />
        <app-answer-charts
          side="users"
          heading="Avaliado"
          emptyText="Não foram realizadas avaliações sobre você"
          peopleHeading="Patrocinadores que avaliaram"
          [hidden]="range() !== 'SponsorEval'"
          [meetingId]="meetingId()"
          [answers]="answers.rows()"
        />
      }
    </ion-content>
  `,
})
export class MeetingAvaliationDashboardPage {
  readonly meetingId = input<number>();

  private readonly api = inject(Api);
  /** The displayed charts: evaluations by the user ("myEval"), or evaluations of the user ("SponsorEval"). */
  protected readonly range = signal<'myEval' | 'SponsorEval'>('myEval');
  /** All possible answers with their ids. The charts contain only the titles of the answers. */
  protected readonly answers = new PagedList<AnswerAvaliationTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/meeting/listAnswerAvaliation/ONE_TO_ONE'),
  );
}
