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
import { recoverIfArrived } from '../../../services/until-reached';
import { showMissing } from '../../../shared/form/wrong-field';
import { Row } from '../../../shared/lists/virtual-rows';
import { ui } from '../../../shared/ui';
import {
  type Answer,
  answerBody,
  type Answers,
  answerTo,
  canAnswer,
  isAnswered,
  kindOf,
  leastOf,
  toggle,
} from '../answers';
import type { PollQuestionTO, PollTO } from '../records';

const INCOMPLETE = 'Responda todas as perguntas';

/** The questions of an open poll, with a button that sends the answers. */
@Component({
  selector: 'app-poll-form',
  imports: [ui, TranslatePipe],
  templateUrl: './poll-form.html',
  styleUrl: './poll-form.scss',
})
export class PollForm {
  readonly poll = input.required<PollTO>();
  readonly sent = output();
  /** Emits when the answers could not be sent, for example because the poll has just ended. */
  readonly refused = output();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly questions = computed(() => (this.poll().questions ?? []).filter(canAnswer));
  /** The draft key of the answers. They are stored on the device until the server has accepted them. */
  private readonly place = computed(() => `poll ${this.poll().id}`);
  private readonly answers = computed(() => JSON.parse(this.drafts.read(this.place()) || '{}') as Answers);
  private readonly isChecked = signal(false);
  private readonly list = viewChild(Row);
  protected readonly kindOf = kindOf;
  protected readonly leastOf = leastOf;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.messages.withdraw(INCOMPLETE));
  }

  protected isMissing(question: PollQuestionTO): boolean {
    return this.isChecked() && !isAnswered(question, this.answers());
  }

  protected text(question: PollQuestionTO): string {
    return String(answerTo(question, this.answers()) ?? '');
  }

  protected chosen(question: PollQuestionTO): Answer {
    return answerTo(question, this.answers());
  }

  protected isTicked(question: PollQuestionTO, id: number): boolean {
    return [answerTo(question, this.answers())].flat().includes(id);
  }

  protected set({ id }: PollQuestionTO, answer: Answer): void {
    this.drafts.write(this.place(), JSON.stringify({ ...this.answers(), [id]: answer }));
  }

  protected setCheckboxValue(question: PollQuestionTO, id: number): void {
    const selectedIds = answerTo(question, this.answers());
    this.set(question, toggle(typeof selectedIds === 'object' ? selectedIds : [], id));
  }

  protected async answer(): Promise<void> {
    const [{ id }, questions, answers] = [this.poll(), this.questions(), this.answers()];
    const firstUnanswered = questions.findIndex((question) => !isAnswered(question, answers));
    if (firstUnanswered >= 0) {
      this.isChecked.set(true);
      void this.messages.presentToast(INCOMPLETE, 'danger');
      await this.list()?.show(firstUnanswered);
      return showMissing(this.host);
    }
    this.messages.withdraw(INCOMPLETE);
    const body = answerBody(id, questions, answers);
    const latestPoll = this.api.get<PollTO>(path`/poll/${id}`, { projection: 'FULL' });
    const request = this.api
      .send('POST', path`/poll/${id}/answer`, body)
      .pipe(recoverIfArrived(latestPoll, ({ answered }) => answered === true));
    const { ok } = await this.busy.run(request, errorMessageOr('Não foi possível enviar as respostas'));
    if (!ok) return this.refused.emit();
    this.drafts.write(`poll ${id}`, '');
    this.sent.emit();
  }
}
