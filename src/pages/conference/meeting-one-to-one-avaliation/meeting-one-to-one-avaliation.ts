import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { arrowDown, checkmarkCircle, helpCircle } from 'ionicons/icons';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { AnswerAvaliationTO, MeetingAvaliationTO } from '../records';

addIcons({ arrowDown, checkmarkCircle, helpCircle });

/**
 * The evaluation of a meeting between a guest and a sponsor. Displays a form until the user has answered, and then the
 * answers of guest and sponsor.
 */
@Component({
  selector: 'page-meeting-one-to-one-avaliation',
  imports: [ui, formUi, DialogHeader, ListStatus, PersonRow, TranslatePipe],
  providers: [formDialog],
  templateUrl: './meeting-one-to-one-avaliation.html',
  styles: `
    h2 {
      margin: 20px 16px 0;
      font-size: 1rem;
      font-weight: 650;
      overflow-wrap: anywhere;
    }
    .closer {
      display: block;
      margin: 4px auto;
    }
    .none {
      padding: 16px;
      color: var(--ion-color-danger);
    }
  `,
})
export class MeetingOneToOneAvaliationPage {
  readonly selectedOneToOneEval = input.required<MeetingAvaliationTO>();

  private readonly api = inject(Api);
  protected readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);

  /** True if the user has not answered yet. */
  protected readonly mustUserEvaluateMeeting = computed(() => {
    const { status, sponsor } = this.selectedOneToOneEval();
    return status === 'PENDING_ALL' || status === (sponsor ? 'PENDING_SPONSOR' : 'PENDING_INVITEE');
  });
  protected readonly otherParticipant = computed(() => {
    const { sponsor, meetingInviteeTO, meetingSponsorTO } = this.selectedOneToOneEval();
    return sponsor
      ? { user: meetingInviteeTO?.user, line: meetingInviteeTO?.user?.company }
      : { user: meetingSponsorTO?.user, line: meetingSponsorTO?.sponsorCategory?.title };
  });
  /** The answers of the guest and the sponsor, in the order in which they are displayed. */
  protected readonly guestAndSponsorAnswers = computed(() => {
    const evaluation = this.selectedOneToOneEval();
    const guest = {
      heading: 'Avaliação de',
      name: `: ${evaluation.meetingInviteeTO?.user?.name ?? ''}`,
      waiting: 'Aguardando Resposta do Convidado',
      answers: listGivenAnswers(evaluation.userAnswerAvaliationTO, evaluation.userAnswerAvaliationChildrenTO),
    };
    const sponsor = {
      heading: 'Avaliação de',
      name: `: ${evaluation.meetingSponsorTO?.user?.name ?? ''}`,
      waiting: 'Aguardando Resposta do Patrocinador',
      answers: listGivenAnswers(
        evaluation.sponsorAnswerAvaliationTO,
        evaluation.sponsorAnswerAvaliationChildrenTO,
      ),
    };
    if (evaluation.status !== 'PENDING_INVITEE') return [guest, sponsor];
    return [{ ...sponsor, heading: 'Qual a sua avaliação da reunião ?', name: '' }, guest];
  });

  protected readonly answers = new PagedList<AnswerAvaliationTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.mustUserEvaluateMeeting() ? this.api.get('/meeting/listAnswerAvaliation/ONE_TO_ONE') : undefined,
  );
  protected readonly form = this.dialog.createForm({
    value: { answer: null as number | null, closer: null as number | null },
    parentId: () => this.selectedOneToOneEval().id,
    send: ({ answer, closer }) =>
      this.api.send('PUT', '/meeting/appointment/avaliation/answer/', {
        id: this.selectedOneToOneEval().id,
        userMeetingAnswerAvaliation: answer,
        userMeetingAnswerChildrenAvaliation: closer,
      }),
    duplicateCheck: () => 'harmless',
    failureMessage: 'Ocorreu um erro ao salvar, tente novamente!',
  });
  /** Contains the chosen answer if the user must also choose one of its detailed answers. Otherwise empty. */
  protected readonly chosenAnswerWithFollowUps = computed(() => {
    const chosen = this.form.answer().value();
    return this.answers.rows().filter(({ id, answers }) => id === chosen && answers?.length);
  });

  protected chooseAnswer(answerId: number): void {
    if (answerId === this.form.answer().value()) return;
    this.form.answer().value.set(answerId);
    this.form.answer().markAsDirty();
    this.form.closer().value.set(null);
  }

  protected chooseFollowUpAnswer(answerId: number): void {
    this.form.closer().value.set(answerId);
    this.form.closer().markAsDirty();
  }

  protected readonly save = (): unknown => {
    const isWhole =
      this.form.answer().value() && (!this.chosenAnswerWithFollowUps().length || this.form.closer().value());
    return isWhole
      ? this.dialog.save()
      : this.messages.presentSimpleAlert('Atenção!', 'Escolha uma alternativa!');
  };
}

/** Leaves out the answers that the guest or the sponsor has not given. */
const listGivenAnswers = (...answers: (AnswerAvaliationTO | null | undefined)[]) =>
  answers.flatMap((answer) => (answer?.title ? [answer] : []));
