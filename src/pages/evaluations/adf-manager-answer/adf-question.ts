import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { AdfQuestionTypeTO, Grade } from '../records';

/** A question of an evaluation. It is a separate component, so that an answer redraws only this question. */
@Component({
  selector: 'app-adf-question',
  imports: [TranslatePipe],
  template: `
    @let id = 'question-' + question().id;
    <section
      class="card question"
      role="radiogroup"
      [class.ion-invalid]="isMarkedUnanswered()"
      [attr.aria-labelledby]="id + ' text-' + id"
    >
      <h3 [id]="id">{{ number() }} - {{ question().adfQuestion?.title }}</h3>
      <p [id]="'text-' + id">{{ question().adfQuestion?.description }}</p>
      <div class="scale">
        @for (grade of scale(); track $index) {
          <label>
            <input
              type="radio"
              [name]="id"
              [checked]="answer() === grade"
              (change)="gradeChosen.emit(grade)"
            />
            {{ grade }}
          </label>
        }
      </div>
      @if (isMarkedUnanswered()) {
        <p class="problem" role="alert">{{ 'Preencha a resposta' | translate }}</p>
      }
    </section>
  `,
  styleUrl: './adf-question.scss',
})
export class AdfQuestion {
  readonly question = input.required<AdfQuestionTypeTO>();
  readonly number = input.required<number>();
  readonly scale = input<readonly Grade[]>();
  readonly answer = input<Grade | null>();
  readonly isMarkedUnanswered = input(false);
  readonly gradeChosen = output<Grade>();
}
