import { Component, computed, input } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import { ChartView } from '../../../shared/chart';
import { DetailHeader } from '../../../shared/detail-header';
import { ui } from '../../../shared/ui';
import type { PollAnswerTO, PollTO } from '../records';

const pie = (answers: readonly PollAnswerTO[]): ChartConfiguration => ({
  type: 'pie',
  data: {
    labels: answers.map(({ text, percent }) => `${text}: ${percent ?? 0}%`),
    datasets: [{ data: answers.map(({ count }) => count ?? 0) }],
  },
  options: { plugins: { legend: { position: 'bottom' } } },
});

/** What people have answered, as far as the poll's own screen knows. */
@Component({
  selector: 'page-poll-audit',
  imports: [ui, ChartView, DetailHeader],
  template: `
    <app-detail-header [heading]="selectedPoll()?.finished ? 'Resultado' : 'Resultado Parcial'" />
    <ion-content>
      @for (question of questions(); track question.id) {
        <section class="card">
          @if (question.chart) {
            <h2>{{ question.title }}</h2>
            <div class="pie"><app-chart [chart]="question.chart" [label]="question.label" /></div>
          } @else {
            <ul>
              @for (answer of question.answers; track $index) {
                <li>{{ answer.text }}</li>
              }
            </ul>
          }
        </section>
      }
    </ion-content>
  `,
  styles: `
    section {
      padding: 16px;
      overflow-wrap: anywhere;
    }
    h2 {
      margin: 0 0 12px;
      font-size: 17px;
      font-weight: 600;
    }
    .pie {
      height: 320px;
    }
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      padding: 10px 0;
    }
    li + li {
      border-top: 1px solid var(--ion-border-color);
    }
  `,
})
export class PollAudit {
  /** The poll with its questions and their votes. */
  readonly selectedPoll = input<PollTO>();

  protected readonly questions = computed(() =>
    (this.selectedPoll()?.questions ?? [])
      // Nobody has written anything yet.
      .filter(({ multipleChoice, answers }) => multipleChoice || answers?.length)
      .map((question) => {
        const answers = question.answers ?? [];
        const chart = question.multipleChoice ? pie(answers) : undefined;
        return { ...question, chart, label: (chart?.data.labels ?? []).join('; ') };
      }),
  );
}
