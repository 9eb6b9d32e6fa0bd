import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { pieChartOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { AnswerAvaliationTO, AvaliationChartPointTO } from '../records';
import { AnswerPie } from './answer-pie';

addIcons({ pieChartOutline });

const keyedByTitle = { key: ({ title }: AvaliationChartPointTO) => title };

/**
 * A chart of the answers in the evaluations that the user has given or received. Tapping an answer displays a second
 * chart with its detailed answers, and the people to whom the user gave this answer or from whom the user received it.
 */
@Component({
  selector: 'app-answer-charts',
  imports: [ui, AnswerPie, EmptyCard, ListStatus, PersonRow, TranslatePipe],
  template: `
    <section class="card">
      @if (answerPoints.rows().length) {
        <app-answer-pie
          [points]="answerPoints.rows()"
          [label]="heading() | translate"
          (answerTapped)="chosenAnswerTitle.set($event)"
        />
      }
    </section>
    <app-list-status [list]="answerPoints">
      <app-empty-card icon="pie-chart-outline" [heading]="emptyText()" />
    </app-list-status>

    @if (people.rows().length) {
      <ion-list-header>{{ chosenAnswerTitle() }}</ion-list-header>
      <section class="card">
        @if (detailPoints.rows().length) {
          <app-answer-pie showsDetails [points]="detailPoints.rows()" [label]="chosenAnswerTitle() ?? ''" />
        }
      </section>
      <app-list-status [list]="detailPoints" />
      <ion-list-header>{{ peopleHeading() | translate }}</ion-list-header>
      <ion-list class="card">
        <app-person-row
          *row="let person of people"
          defaultPicture=""
          keepsNameCapitals
          [user]="person"
          [button]="side() === 'my'"
          (click)="openProfile(person)"
        >
          <p>{{ person.company }}</p>
        </app-person-row>
      </ion-list>
    } @else if (answerPoints.rows().length && ['idle', 'loaded'].includes(people.state())) {
      <ion-list-header>{{ 'Selecione uma Resposta' | translate }}:</ion-list-header>
      <section class="card hint">{{ 'Toque no Gráfico para o 2° nível de respostas' | translate }}</section>
    }
    <app-list-status [list]="people" />
  `,
  styles: `
    :host {
      display: block;
    }
    :host([hidden]) {
      display: none;
    }
    .hint {
      padding: 16px;
    }
  `,
})
export class AnswerCharts {
  /** "my" for evaluations that the user has given, "users" for evaluations that the user has received. */
  readonly side = input.required<'my' | 'users'>();
  readonly meetingId = input<number>();
  readonly answers = input.required<readonly AnswerAvaliationTO[]>();
  readonly heading = input.required<string>();
  readonly emptyText = input.required<string>();
  readonly peopleHeading = input.required<string>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly chosenAnswerTitle = signal<string | undefined>(undefined);
  private readonly chosenAnswerId = computed(
    () => this.answers().find(({ title }) => title === this.chosenAnswerTitle())?.id,
  );

  protected readonly answerPoints = new PagedList<AvaliationChartPointTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () =>
      this.api.get(path`/meeting/admin/avaliation/chart/${this.side()}`, {
        meetingId: this.meetingId() ?? 'null',
      }),
    keyedByTitle,
  );
  protected readonly people = new PagedList<UserTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const id = this.chosenAnswerId();
      return id === undefined
        ? undefined
        : this.api.get(path`/meeting/list/${this.side()}/avaliation/answer/${id}`);
    },
    { hidesPreviousRows: true },
  );
  protected readonly detailPoints = new PagedList<AvaliationChartPointTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => {
      const id = this.chosenAnswerId();
      return id === undefined
        ? undefined
        : this.api.get(path`/meeting/avaliation/chart/${this.side()}/children/${id}`);
    },
    { ...keyedByTitle, hidesPreviousRows: true },
  );

  protected openProfile(selectedUser: UserTO): void {
    if (this.side() === 'my') void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
