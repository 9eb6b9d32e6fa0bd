import { Component, computed, inject, input, signal } from '@angular/core';
import { hidden, type SchemaPath, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { analyticsOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingShape } from '../../../shared/lists/loading-shape';
import { keepHtmlIfTextUnchanged, toPlainText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import { EvaluationSummary } from '../evaluation-summary';
import type { AdfAnswerTO, AdfQuestionTypeTO, AdfRevaluationTO, Grade } from '../records';
import { AdfQuestion } from './adf-question';

addIcons({ analyticsOutline });

/** The grades that the manager has selected, by the id of the question. */
type GradesByQuestion = Readonly<Record<number, Grade | null | undefined>>;
const noGrades: GradesByQuestion = {};

const toEvaluationFormValue = ({ adfControl, adfQuestionTypeList = [] }: AdfRevaluationTO) => ({
  answers: Object.fromEntries(adfQuestionTypeList.map(({ id, answer }) => [id, answer])) as GradesByQuestion,
  comment: toPlainText(adfControl?.evaluatorComment ?? ''),
});

/** The form in which a manager evaluates a team member. */
@Component({
  selector: 'page-adf-manager-answer',
  imports: [
    ui,
    formUi,
    AdfQuestion,
    DialogHeader,
    EmptyCard,
    EvaluationSummary,
    LoadFailed,
    LoadingShape,
    TranslatePipe,
  ],
  providers: [formDialog],
  templateUrl: './adf-manager-answer.html',
})
export class AdfManagerAnswer {
  /** The id of the evaluation. */
  readonly id = input<number>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  protected readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  protected readonly navigation = inject(Navigation);

  protected readonly questionnaire = signal<AdfRevaluationTO | undefined>(undefined);
  protected readonly evaluation = computed(() => this.questionnaire()?.adfControl);
  protected readonly evaluationQuestions = computed(() => this.questionnaire()?.adfQuestionTypeList ?? []);
  protected readonly canEvaluationBeAnswered = computed(() => {
    const { id, expired } = this.evaluation()?.adf ?? {};
    return !!id && !expired;
  });

  protected readonly form = this.dialog.createForm({
    value: { answers: noGrades, comment: '' },
    rules: (fields) => {
      hidden(fields as SchemaPath<unknown>, () => !this.canEvaluationBeAnswered());
      requireText(fields.comment);
      validate(fields.answers, () => (this.unansweredQuestions().length ? { kind: 'required' } : undefined));
    },
    parentId: () => this.id(),
    loadInitialValue: async () => {
      const loadEvaluation = () => this.loadEvaluationQuestionnaire(parseRecordId(this.id()) ?? 0);
      this.questionnaire.set(
        (await this.dialog.loadWithRetry(loadEvaluation, errorMessageOr('Erro ao carregar dados'))) ?? {},
      );
      return this.canEvaluationBeAnswered() ? toEvaluationFormValue(this.questionnaire() ?? {}) : undefined;
    },
    send: ({ answers, comment }) => {
      const body: AdfAnswerTO = {
        listQuestionTypeAnswer: this.evaluationQuestions().map(({ id }) => ({
          questionTypeId: id,
          answer: answers[id],
        })),
        adfControlId: this.evaluation()?.id ?? 0,
        evaluatorComment: keepHtmlIfTextUnchanged(comment, this.evaluation()?.evaluatorComment ?? ''),
      };
      return this.api.send('POST', '/adf/control/answer', body);
    },
    duplicateCheck: () =>
      this.loadEvaluationQuestionnaire(this.evaluation()?.id ?? 0).pipe(
        map((questionnaire) => (questionnaire ? [toEvaluationFormValue(questionnaire)] : [])),
      ),
    failureMessage: errorMessageOr('Erro ao salvar'),
  });
  protected readonly gradesByQuestionId = computed(() => this.form.answers().value());
  protected readonly unansweredQuestions = computed(() =>
    this.evaluationQuestions().filter(({ id }) => !this.gradesByQuestionId()[id]),
  );
  private readonly hasTriedToSaveEvaluation = signal(false);

  /** The form checks the comment first. Unanswered questions are marked only after the user has entered a comment. */
  protected isMarkedAsUnanswered(question: AdfQuestionTypeTO): boolean {
    return (
      this.hasTriedToSaveEvaluation() &&
      !!this.form.comment().value() &&
      this.unansweredQuestions().includes(question)
    );
  }

  protected setQuestionGrade({ id }: AdfQuestionTypeTO, grade: Grade): void {
    const answers = this.form.answers();
    answers.value.update((grades) => ({ ...grades, [id]: grade }));
    answers.markAsDirty();
  }

  protected readonly save = async (): Promise<void> => {
    this.hasTriedToSaveEvaluation.set(true);
    if (!this.dialog.isFormInvalid() && !(await this.confirmOverwritingAnswers())) return;
    await this.dialog.save(
      this.form.comment().value()
        ? 'Responda a todas as perguntas da avaliação'
        : 'O comentário é obrigatório',
    );
  };

  /**
   * If the evaluation has already been saved in another window, asks the user whether to overwrite the saved answers.
   * Returns false if the form must not be saved.
   */
  private async confirmOverwritingAnswers(): Promise<boolean> {
    const outcome = await this.busy.run(
      this.loadEvaluationQuestionnaire(this.evaluation()?.id ?? 0),
      errorMessageOr('Erro ao salvar'),
    );
    if (!outcome.ok || outcome.value?.adfControl?.status !== 'FINISHED') return outcome.ok;
    if (await this.dialog.draft?.hasServerSavedForm()) return true;
    return this.messages.presentQuestion(
      'Esta avaliação já foi respondida',
      'Se você salvar, as respostas anteriores se perdem.',
      'Salvar assim mesmo',
      'Cancelar',
    );
  }

  private loadEvaluationQuestionnaire(evaluationId: number) {
    return this.api.get<AdfRevaluationTO | null>(path`/adf/control/revaluation/${evaluationId}`);
  }
}
