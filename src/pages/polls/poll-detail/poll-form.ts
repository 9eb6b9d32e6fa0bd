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
import { Api, path } from '../../../services/api';
import { Busy, errorMessageOr } from '../../../services/busy';
import { Drafts } from '../../../services/drafts';
import { Messages } from '../../../services/messages';
import { recoverIfArrived } from '../../../services/request-retries';
import { focusFirstInvalidField } from '../../../shared/form/invalid-field';
import { Row } from '../../../shared/lists/virtual-rows';
import { ui } from '../../../shared/ui';
import {
  type AnswersByQuestionId,
  type AnswerValue,
  canQuestionBeAnswered,
  getMinSelectedOptions,
  getQuestionKind,
  getValidAnswer,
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

  protected readonly questions = computed(() => (this.poll().questions ?? []).filter(canQuestionBeAnswered));
  /** The key under which the answers are stored on the device until the server has accepted them. */
  private readonly draftKey = computed(() => `poll ${this.poll().id}`);
  private readonly answers = computed(
    () => JSON.parse(this.drafts.read(this.draftKey()) || '{}') as AnswersByQuestionId,
  );
  private readonly hasTriedToSendAnswers = signal(false);
  private readonly questionRows = viewChild(Row);
  protected readonly getQuestionKind = getQuestionKind;
  protected readonly getMinSelectedOptions = getMinSelectedOptions;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.messages.closeOutdatedToast(UNANSWERED_QUESTIONS_TEXT));
  }

  protected isQuestionMarkedUnanswered(question: PollQuestionTO): boolean {
    return this.hasTriedToSendAnswers() && !isQuestionAnswered(question, this.answers());
  }

  protected getTypedText(question: PollQuestionTO): string {
    return String(getValidAnswer(question, this.answers()) ?? '');
  }

  protected getSelectedOption(question: PollQuestionTO): AnswerValue {
    return getValidAnswer(question, this.answers());
  }

  protected isOptionSelected(question: PollQuestionTO, optionId: number): boolean {
    return [getValidAnswer(question, this.answers())].flat().includes(optionId);
  }

  protected setAnswer({ id }: PollQuestionTO, answer: AnswerValue): void {
    this.drafts.write(this.draftKey(), JSON.stringify({ ...this.answers(), [id]: answer }));
  }

  protected setCheckboxValue(question: PollQuestionTO, optionId: number): void {
    const selectedIds = getValidAnswer(question, this.answers());
    this.setAnswer(
      question,
      toggleSelectedOption(typeof selectedIds === 'object' ? selectedIds : [], optionId),
    );
  }

  protected async answer(): Promise<void> {
    const [{ id }, questions, answers] = [this.poll(), this.questions(), this.answers()];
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
      .pipe(recoverIfArrived(latestPoll, ({ answered }) => answered === true));
    const { ok } = await this.busy.run(request, errorMessageOr('Não foi possível enviar as respostas'));
    if (!ok) return this.sendingFailed.emit();
    this.drafts.write(`poll ${id}`, '');
    this.answersSent.emit();
  }
}
