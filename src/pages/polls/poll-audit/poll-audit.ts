import { Component, computed, input } from '@angular/core';
import type { ChartConfiguration } from 'chart.js';
import { ChartView, getChartColour } from '../../../shared/chart';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ui } from '../../../shared/ui';
import type { PollAnswerTO, PollTO } from '../records';

function toLegendAndPieChart(answers: readonly PollAnswerTO[]) {
  const options = answers.map(({ text, percent }, index) => ({
    label: `${text}: ${(percent ?? 0).toLocaleString(document.documentElement.lang)}%`,
    colour: getChartColour(index),
  }));
  const counts = answers.map(({ count }) => count ?? 0);
  const chart: ChartConfiguration = {
    type: 'pie',
    data: {
      labels: options.map(({ label }) => label),
      datasets: [{ data: counts, backgroundColor: options.map(({ colour }) => colour) }],
    },
    // Long texts don't fit into the legend of Chart.js, so the page displays its own legend.
    options: { plugins: { legend: { display: false } } },
  };
  return { options, chart: counts.some(Boolean) ? chart : undefined };
}

/** The results of a poll. */
@Component({
  selector: 'page-poll-audit',
  imports: [ui, ChartView, DetailHeader],
  template: `
    <app-detail-header [heading]="selectedPoll()?.finished ? 'Resultado' : 'Resultado Parcial'" />
    <ion-content>
      @for (question of questionsWithResults(); track question.id) {
        <section class="card">
          @if (question.result; as result) {
            <h2>{{ question.title }}</h2>
            @if (result.chart; as chart) {
              <div class="pie"><app-chart [chart]="chart" [label]="question.title" /></div>
            }
            <ul class="options">
              @for (option of result.options; track $index) {
                <li><i [style.background]="option.colour"></i>{{ option.label }}</li>
              }
            </ul>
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
      font-size: 1.0625rem;
      font-weight: 600;
    }
    .pie {
      height: 260px;
      margin-bottom: 12px;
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
    .options li {
      display: flex;
      gap: 10px;
      padding: 6px 0;
      border: 0;
    }
    i {
      flex: none;
      width: 16px;
      height: 16px;
      margin-top: 2px;
      border-radius: 4px;
    }
  `,
})
export class PollAudit {
  /** The poll with its questions and results. */
  readonly selectedPoll = input<PollTO>();

  protected readonly questionsWithResults = computed(() =>
    (this.selectedPoll()?.questions ?? [])
      // Text questions that nobody has answered yet have no results to display.
      .filter(({ multipleChoice, answers }) => multipleChoice || answers?.length)
      .map((question) => ({
        ...question,
        result: question.multipleChoice ? toLegendAndPieChart(question.answers ?? []) : undefined,
      })),
  );
}
