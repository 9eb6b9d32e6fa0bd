import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { pieChartOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Api, path } from '../../../services/api';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { AnswerAvaliationTO, AvaliationChartPointTO } from '../records';
import { AnswerPie } from './answer-pie';

addIcons({ pieChartOutline });

const byTitle = { key: ({ title }: AvaliationChartPointTO) => title };

/**
 * Charts of the answers that the user gave or received. Tapping an answer displays the detailed answers and the people.
 */
@Component({
  selector: 'app-answer-charts',
  imports: [ui, AnswerPie, EmptyCard, ListStatus, PersonRow, TranslatePipe],
  template: `
    <section class="card">
      @if (points.rows().length) {
        <app-answer-pie
          [points]="points.rows()"
          [label]="heading() | translate"
          (chosen)="chosen.set($event)"
        />
      }
    </section>
    <app-list-status [list]="points">
      <app-empty-card icon="pie-chart-outline" [heading]="none()" />
    </app-list-status>

    @if (people.rows().length) {
      <ion-list-header>{{ chosen() }}</ion-list-header>
      <section class="card">
        @if (closer.rows().length) {
          <app-answer-pie isCloser [points]="closer.rows()" [label]="chosen() ?? ''" />
        }
      </section>
      <app-list-status [list]="closer" />
      <ion-list-header>{{ peopleHeading() | translate }}</ion-list-header>
      <ion-list class="card">
        <app-person-row
          *row="let person of people"
          defaultPicture=""
          nameAsSent
          [user]="person"
          [button]="side() === 'my'"
          (click)="open(person)"
        >
          <p>{{ person.company }}</p>
        </app-person-row>
      </ion-list>
    } @else if (points.rows().length && ['idle', 'loaded'].includes(people.state())) {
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
  /** "my" for answers that the user gave, "users" for answers that the user received. Part of the server's paths. */
  readonly side = input.required<'my' | 'users'>();
  readonly meetingId = input<number>();
  readonly answers = input.required<readonly AnswerAvaliationTO[]>();
  readonly heading = input.required<string>();
  readonly none = input.required<string>();
  readonly peopleHeading = input.required<string>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  /** The title of the answer that was tapped last. */
  protected readonly chosen = signal<string | undefined>(undefined);
  private readonly answerId = computed(() => this.answers().find(({ title }) => title === this.chosen())?.id);

  protected readonly points = new PagedList<AvaliationChartPointTO>(
    ALL_ROWS,
    () =>
      this.api.get(path`/meeting/admin/avaliation/chart/${this.side()}`, {
        meetingId: this.meetingId() ?? 'null',
      }),
    byTitle,
  );
  protected readonly people = new PagedList<UserTO>(
    ALL_ROWS,
    () => {
      const id = this.answerId();
      return id === undefined
        ? undefined
        : this.api.get(path`/meeting/list/${this.side()}/avaliation/answer/${id}`);
    },
    { strict: true },
  );
  protected readonly closer = new PagedList<AvaliationChartPointTO>(
    ALL_ROWS,
    () => {
      const id = this.answerId();
      return id === undefined
        ? undefined
        : this.api.get(path`/meeting/avaliation/chart/${this.side()}/children/${id}`);
    },
    { ...byTitle, strict: true },
  );

  protected open(selectedUser: UserTO): void {
    if (this.side() === 'my') void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
