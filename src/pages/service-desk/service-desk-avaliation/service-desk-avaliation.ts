import { Component, computed, inject, input } from '@angular/core';
import { validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { EMPTY } from 'rxjs';
import { Account } from '../../../services/account';
import { Messages } from '../../../services/overlays/messages';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';
import type { Ticket } from '../records';
import { serviceDeskErrorOr } from '../service-desk-client';
import { ServiceDeskGateway } from '../service-desk-gateway';
import { findSurveyForTicket } from '../surveys';

/** The satisfaction survey about a closed ticket. */
@Component({
  selector: 'page-service-desk-avaliation',
  imports: [ui, formUi, PersonNamePipe, TranslatePipe],
  providers: [formDialog],
  template: `
    <app-form-header heading="Formulario" [saveLabel]="survey() ? 'Enviar' : ''" [save]="save" />
    <ion-content>
      <ion-list-header><ion-label>CA Service Desk Manager</ion-label></ion-list-header>
      <section class="card introduction">
        <p>{{ 'Olá' | translate }}, {{ user()?.fullName | personName }},</p>
        <p>{{ survey()?.introduction ?? '' | translate }}</p>
        <strong
          >{{
            'As perguntas realçadas (se houver) requerem uma resposta antes do envio da pesquisa' | translate
          }}
        </strong>
      </section>
      @if (survey(); as survey) {
        @for (question of survey.questions; track question; let i = $index) {
          @let text =
            (question.heading ? (question.heading | translate) + ' - ' : '') + (question.text | translate);
          <h2>{{ i + 1 }}. {{ text }}</h2>
          <section class="card">
            <ion-radio-group
              [value]="form.answers().value()[i]"
              [attr.aria-label]="text"
              (ionChange)="setAnswer(i, $event.detail.value)"
            >
              @for (answer of survey.answers; track answer.value) {
                <ion-item>
                  <ion-radio [value]="answer.value">{{ answer.label | translate }}</ion-radio>
                </ion-item>
              }
            </ion-radio-group>
          </section>
        }
        <section class="card fields">
          <ion-textarea
            [formField]="form.comment"
            label="Comentários adicionais"
            placeholder="Digite aqui"
            [autoGrow]="true"
          />
        </section>
      }
    </ion-content>
  `,
  styles: `
    .introduction {
      padding: 16px;
      line-height: 1.5;
    }
    p {
      margin: 0 0 10px;
    }
    h2 {
      margin: 24px 16px 0;
      font-size: 1rem;
      font-weight: 600;
      line-height: 1.4;
    }
  `,
})
export class ServiceDeskAvaliationPage {
  readonly selectedService = input.required<Ticket>();

  private readonly dialog = inject(FormDialog);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  protected readonly user = inject(Account).loggedUser;

  protected readonly survey = computed(() => findSurveyForTicket(this.selectedService()));
  protected readonly form = this.dialog.createForm({
    value: { answers: [] as readonly string[], comment: '' },
    rules: (fields) => {
      validate(fields.answers, ({ value }) => {
        const isWhole = this.survey()?.questions.every((_, i) => value()[i]);
        return isWhole ? undefined : { kind: 'required' };
      });
    },
    parentId: () => this.selectedService().id,
    send: ({ answers, comment }) => {
      const survey = findSurveyForTicket(this.selectedService());
      return survey ? this.gateway.sendSurvey(this.selectedService(), survey, answers, comment) : EMPTY;
    },
    // Sending the survey twice does no harm: the service desk accepts only one survey for each ticket.
    duplicateCheck: () => 'harmless',
    failureMessage: (error) => serviceDeskErrorOr(this.survey()?.errorText ?? '')(error),
  });

  protected setAnswer(questionIndex: number, answer: string): void {
    const answers = this.form.answers();
    answers.value.update((chosen) => {
      const changed = [...chosen];
      changed[questionIndex] = answer;
      return changed;
    });
    answers.markAsDirty();
  }

  protected readonly save = async (): Promise<void> => {
    // If an earlier attempt may have reached the server, the completed survey is the user's own.
    const isRetry = !!this.dialog.draft?.mayFormHaveReachedServer();
    const rated = await this.dialog.saveWithoutClosing<boolean>();
    if (!rated) return;
    await this.dialog.close();
    if (rated.answer || isRetry) void this.messages.presentToast(this.survey()?.successText ?? '', 'success');
    else void this.messages.presentToast('Esta pesquisa já foi respondida.', 'info');
  };
}
