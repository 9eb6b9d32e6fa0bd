import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { easelOutline, pieChart, starHalfOutline } from 'ionicons/icons';
import { of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { AppEvents } from '../../../services/app-events';
import { ReadMarks } from '../../../services/read-marks';
import { Api, path } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';
import type { MeetingAvaliationTO, MeetingTO } from '../records';

addIcons({ easelOutline, pieChart, starHalfOutline });

type EvaluationStatus = MeetingAvaliationTO['status'];

/** The caption for each status of an evaluation. The booleans show whether the guest and the sponsor have answered. */
const evaluationCaptions: Record<
  MeetingAvaliationTO['type'],
  Partial<Record<EvaluationStatus, [text: string, ...sides: boolean[]]>>
> = {
  ONE_TO_ONE: {
    PENDING_ALL: ['Aguardando Avaliações', false, false],
    PENDING_SPONSOR: ['Aguardando Patrocinador', true, false],
    PENDING_INVITEE: ['Aguardando Convidado', false, true],
    ALL_RESPONDED: ['Avaliações Realizadas', true, true],
  },
  CONTENT: {
    PENDING_ALL: ['Aguardando sua Avaliação', false],
    ALL_RESPONDED: ['Avaliação Realizada', true],
  },
};

/** The list of the user's evaluations of conference sessions and of meetings with sponsors. */
@Component({
  selector: 'page-meeting-avaliation',
  imports: [ui, Avatar, EmptyCard, FooterPodsBar, ListContent, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="MeetingAvaliation">
      <ion-button [attr.aria-label]="'Gráficos' | translate" (click)="openEvaluationCharts()">
        <ion-icon slot="icon-only" name="pie-chart" />
      </ion-button>
    </app-pod-header>
    <app-list-content [list]="evaluations">
      <ion-list class="card">
        <ion-item *row="let evaluation of evaluations" button [detail]="false" (click)="navigate(evaluation)">
          @if (evaluation.type === 'CONTENT') {
            <span slot="start" class="content"><ion-icon name="easel-outline" /></span>
          } @else {
            <app-avatar slot="start" [photo]="getOtherSidePhoto(evaluation)" />
          }
          @let caption = getCaption(evaluation);
          <ion-label class="ion-text-wrap">
            <h3>{{ evaluation.title }}</h3>
            <p>{{ caption?.[0] ?? '' | translate }}</p>
          </ion-label>
          <span slot="end" class="sides" aria-hidden="true">
            @for (hasAnswered of caption?.slice(1); track $index) {
              <i [class.answered]="hasAnswered"></i>
            }
          </span>
        </ion-item>
      </ion-list>
      <app-empty-card icon="star-half-outline" heading="Não há Avaliações disponíveis" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
  styles: `
    .content {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      border-radius: 50%;
      background: var(--ion-color-light);
      color: var(--muted);
      font-size: 1.375rem;
    }
    .sides {
      display: flex;
      gap: 6px;
    }
    i {
      width: 12px;
      height: 12px;
      border-radius: 50%;
      background: var(--ion-color-danger);
    }
    .answered {
      background: var(--ion-color-secondary);
    }
  `,
})
export class MeetingAvaliation {
  private readonly api = inject(Api);
  private readonly events = inject(AppEvents);
  private readonly readMarks = inject(ReadMarks);
  private readonly navigation = inject(Navigation);

  private readonly meeting = signal<MeetingTO | undefined>(undefined);
  protected readonly evaluations = new PagedList<MeetingAvaliationTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () =>
      this.api.getList<MeetingTO>('/meeting/user/list').pipe(
        switchMap((meetings) => {
          const meeting = meetings.at(0);
          this.meeting.set(meeting);
          return meeting
            ? this.api.getList<MeetingAvaliationTO>(path`/meeting/listMeetingAvaliation/${meeting.id}/all`)
            : of([]);
        }),
      ),
    { storageKey: 'listMeetingAvaliation' },
  );

  protected readonly getCaption = ({ type, status }: MeetingAvaliationTO) =>
    evaluationCaptions[type]?.[status];

  /** Returns the photo of the person whom the user has met: the guest or the sponsor. */
  protected readonly getOtherSidePhoto = ({
    sponsor,
    meetingInviteeTO,
    meetingSponsorTO,
  }: MeetingAvaliationTO) => (sponsor ? meetingInviteeTO : meetingSponsorTO)?.user?.photoS3;

  /** Opens the dialog in which the user answers an evaluation or reads its answers. */
  protected async navigate(evaluation: MeetingAvaliationTO): Promise<void> {
    if (!Object.hasOwn(evaluationCaptions, evaluation.type)) return;
    const isSaved =
      evaluation.type === 'CONTENT'
        ? await this.navigation.openModal('MeetingConferenceAvaliationPage', {
            selectedConferenceEval: evaluation,
          })
        : await this.navigation.openModal('MeetingOneToOneAvaliationPage', {
            selectedOneToOneEval: evaluation,
          });
    if (!isSaved) return;
    this.readMarks.lowerUnreadCountOfMenuEntry('meetingAvaliation');
    this.events.publish('updateNotificationCount');
  }

  protected openEvaluationCharts(): void {
    void this.navigation.push('MeetingAvaliationDashboardPage', { meetingId: this.meeting()?.id });
  }
}
