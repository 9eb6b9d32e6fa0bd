import {
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Drafts } from '../../../services/drafts';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../../services/server/request-retries';
import { errorMessageOr } from '../../../services/server/server-errors';
import { focusFirstInvalidField } from '../../../shared/form/invalid-field';
import { Row } from '../../../shared/lists/virtual-rows';
import { ui } from '../../../shared/ui';
import {
  type AnswersByQuestionId,
  type AnswerValue,
  canQuestionBeAnswered,
  getAnswerIfStillOffered,
  getQuestionKind,
  getRequiredSelectionCount,
  isQuestionAnswered,
  toAnswersRequestBody,
  toggleSelectedOption,
} from '../poll-answers';
import type { PollQuestionTO, PollTO } from '../records';

const UNANSWERED_QUESTIONS_TEXT = 'Responda todas as perguntas';

/** The questions of an open poll, with a button that sends the answers. */
@Component({
  selector: 'app-poll-form',
  imports: [ui, TranslatePipe],
  templateUrl: './poll-form.html',
  styleUrl: './poll-form.scss',
})
export class PollForm {
  readonly poll = input.required<PollTO>();
  readonly answersSent = output();
  /** Emits when the answers could not be sent, for example because the poll has just ended. */
  readonly sendingFailed = output();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);
  private readonly hostElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly answerableQuestions = computed(() =>
    (this.poll().questions ?? []).filter(canQuestionBeAnswered),
  );
  /** The key under which the answers are stored on the device until the server has accepted them. */
  private readonly answersDraftKey = computed(() => `poll ${this.poll().id}`);
  private readonly draftAnswers = computed(
    () => JSON.parse(this.drafts.readDraft(this.answersDraftKey()) || '{}') as AnswersByQuestionId,
  );
  private readonly hasTriedToSendAnswers = signal(false);
  private readonly questionRows = viewChild(Row);
  protected readonly getQuestionKind = getQuestionKind;
  protected readonly getRequiredSelectionCount = getRequiredSelectionCount;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.messages.closeOutdatedToast(UNANSWERED_QUESTIONS_TEXT));
  }

  protected isMarkedAsUnanswered(question: PollQuestionTO): boolean {
    return this.hasTriedToSendAnswers() && !isQuestionAnswered(question, this.draftAnswers());
  }

  protected getTypedAnswer(question: PollQuestionTO): string {
    return String(getAnswerIfStillOffered(question, this.draftAnswers()) ?? '');
  }

  protected getSelectedOptionId(question: PollQuestionTO): AnswerValue {
    return getAnswerIfStillOffered(question, this.draftAnswers());
  }

  protected isOptionSelected(question: PollQuestionTO, optionId: number): boolean {
    return [getAnswerIfStillOffered(question, this.draftAnswers())].flat().includes(optionId);
  }

  protected setAnswer({ id }: PollQuestionTO, answer: AnswerValue): void {
    this.drafts.writeDraft(this.answersDraftKey(), JSON.stringify({ ...this.draftAnswers(), [id]: answer }));
  }

  /** Selects the option, or deselects it if it is selected. */
  protected setCheckboxValue(question: PollQuestionTO, optionId: number): void {
    const selectedIds = getAnswerIfStillOffered(question, this.draftAnswers());
    this.setAnswer(
      question,
      toggleSelectedOption(typeof selectedIds === 'object' ? selectedIds : [], optionId),
    );
  }

  /** Sends the answers. If a question is unanswered, nothing is sent and the form scrolls to this question. */
  protected async answer(): Promise<void> {
    const [{ id }, questions, answers] = [this.poll(), this.answerableQuestions(), this.draftAnswers()];
    const firstUnanswered = questions.findIndex((question) => !isQuestionAnswered(question, answers));
    if (firstUnanswered >= 0) {
      this.hasTriedToSendAnswers.set(true);
      void this.messages.presentToast(UNANSWERED_QUESTIONS_TEXT, 'danger');
      await this.questionRows()?.scrollToRow(firstUnanswered);
      return focusFirstInvalidField(this.hostElement);
    }
    this.messages.closeOutdatedToast(UNANSWERED_QUESTIONS_TEXT);
    const body = toAnswersRequestBody(id, questions, answers);
    const latestPoll = this.api.get<PollTO>(path`/poll/${id}`, { projection: 'FULL' });
    const request = this.api
      .send('POST', path`/poll/${id}/answer`, body)
      .pipe(ignoreErrorIfRequestSucceeded(latestPoll, ({ answered }) => answered === true));
    const { ok } = await this.busy.run(request, errorMessageOr('Não foi possível enviar as respostas'));
    if (!ok) return this.sendingFailed.emit();
    this.drafts.writeDraft(`poll ${id}`, '');
    this.answersSent.emit();
  }
}
