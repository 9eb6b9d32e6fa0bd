import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Api } from '../../../services/server/api';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';
import type { MeetingAvaliationTO } from '../records';
import { StarField } from './star-field';

/** The form in which a guest rates a conference session. The rating can't be changed after it has been sent. */
@Component({
  selector: 'page-meeting-conference-avaliation',
  imports: [ui, formUi, DialogHeader, StarField, TranslatePipe],
  providers: [formDialog],
  template: `
    @let evaluation = selectedConferenceEval();
    @let isDone = evaluation.status === 'ALL_RESPONDED';
    @if (isDone) {
      <app-dialog-header heading="Avaliação de Conteúdo" cancelText="Fechar" (cancelled)="dialog.close()" />
    } @else {
      <app-form-header heading="Avaliação de Conteúdo" saveLabel="Salvar" />
    }
    <ion-content>
      <ion-list-header>{{ 'Sessão de Conteúdo' | translate }}</ion-list-header>
      <section class="card text">{{ evaluation.title }}</section>
      @if (isDone) {
        <ion-list-header>{{ 'Sua avaliação do conteúdo' | translate }}</ion-list-header>
        <section class="card">
          <app-star-field label="Sua avaliação do conteúdo" [readonly]="true" [value]="getGivenStars()" />
        </section>
        <ion-list-header>{{ 'Comentários' | translate }}</ion-list-header>
        <section class="card text">
          {{ evaluation.note || ('Você não inseriu comentários' | translate) }}
        </section>
      } @else {
        <ion-list-header>{{ 'Qual a sua avaliação do conteúdo ?' | translate }}</ion-list-header>
        <section class="card">
          <app-star-field [formField]="form.stars" label="Qual a sua avaliação do conteúdo ?" />
        </section>
        <section class="card fields">
          <ion-textarea
            [formField]="form.note"
            label="Comentários"
            placeholder="Fique a vontade para comentar..."
            [rows]="5"
            [autoGrow]="true"
          />
        </section>
      }
    </ion-content>
  `,
  styles: `
    .text {
      padding: 16px;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
  `,
})
export class MeetingConferenceAvaliationPage {
  readonly selectedConferenceEval = input.required<MeetingAvaliationTO>();

  private readonly api = inject(Api);
  protected readonly dialog = inject(FormDialog);

  protected readonly getGivenStars = () =>
    Number(this.selectedConferenceEval().userAnswerAvaliationTO?.title) || 1;
  protected readonly form = this.dialog.createForm({
    value: { stars: 1, note: '' },
    // Saving replaces the comment on the server, so the form begins with the old comment.
    loadInitialValue: () =>
      Promise.resolve({ stars: this.getGivenStars(), note: this.selectedConferenceEval().note ?? '' }),
    parentId: () => this.selectedConferenceEval().id,
    send: ({ stars, note }) =>
      this.api.send('PUT', '/meeting/conference/avaliation/', {
        id: this.selectedConferenceEval().id,
        userAnswerAvaliation: stars,
        note,
      }),
    duplicateCheck: () => 'harmless',
    failureMessage: 'Ocorreu um erro ao salvar, tente novamente!',
  });
}
