import { booleanAttribute, Component, inject, input, ViewEncapsulation } from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { timerOutline } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import type { FileTO } from '../../records/records';
import { Messages } from '../../services/overlays/messages';
import { LocalDatePipe } from '../dates/local-date';
import { FileField } from '../files/file-field';
import { FormDialog } from '../form/form-dialog';
import { formUi } from '../form/form-ui';
import { DialogHeader } from '../headers/dialog-header';
import { EmptyCard } from '../lists/empty-card';
import { LoadFailed } from '../lists/load-failed';
import { LoadingShape } from '../lists/loading-shape';
import { PersonRow } from '../people/person-row';
import { SpanHtml } from '../text/span-html';
import { ui } from '../ui';
import { ChangeRequest } from './change-request';
import { Withdrawal } from './withdrawal';

addIcons({ timerOutline });

/**
 * The page content for a form that asks HR to change a record. The page adds the fields of the record, and more
 * sections with `slot="after"`.
 */
@Component({
  selector: 'app-change-request-form',
  imports: [
    ui,
    formUi,
    LocalDatePipe,
    DialogHeader,
    EmptyCard,
    FileField,
    LoadFailed,
    LoadingShape,
    PersonRow,
    SpanHtml,
    TranslatePipe,
  ],
  template: `
    @if (request.showsEarlierRequest() || request.requestAwaitingDecision()) {
      <app-dialog-header [heading]="heading()" (cancelled)="dialog.close()">
        @if (request.canWithdrawRequest()) {
          <ion-button color="danger" (click)="withdrawRequest()">{{ 'Excluir' | translate }}</ion-button>
        }
      </app-dialog-header>
    } @else {
      <app-form-header
        [heading]="heading()"
        saveLabel="Salvar"
        explainsErrors
        [cancel]="cancel"
        [save]="save"
      />
    }
    <ion-content>
      @if (dialog.loadingFailure(); as retry) {
        <app-load-failed [heading]="retry.because" [error]="retry.error" (retry)="retry.again()" />
      } @else if (!request.isFormDataLoaded()) {
        <app-loading-shape />
      } @else if (request.requestAwaitingDecision() && !showsFieldsWhileUndecided()) {
        <app-empty-card icon="timer-outline" heading="Já Existe uma Solicitação">
          @if (request.requestAwaitingDecision()?.createdOn; as date) {
            {{ toUndecidedNote(date | localDate: 'dayTime') }}
          } @else {
            {{
              'Foi realizada uma solicitação de Plano de Saúde ou Plano Odontológico para este dependente. Aguarde a conclusão para solicitar uma nova alteração.'
                | translate
            }}
          }
        </app-empty-card>
      } @else {
        @if (request.rejectedRequest(); as refusal) {
          <ion-list-header>{{ 'Informações da Reprovação' | translate }}</ion-list-header>
          <section class="card">
            @if (refusal.lastUpdatedBy; as user) {
              <h3>{{ 'Reprovada Por' | translate }}</h3>
              <app-person-row
                [user]="user"
                (click)="navigation.push('DirectoryDetail', { selectedUser: user })"
              >
                <p>{{ 'Data:' | translate }} {{ refusal.lastUpdatedOn | localDate: 'shortDate' }}</p>
              </app-person-row>
            }
            @if (refusal.message) {
              <h3>{{ 'Motivo' | translate }}</h3>
              <div class="reason"><spanHTML [code]="refusal.message" /></div>
            }
          </section>
        }
        <ion-list-header>{{ 'Informações Gerais' | translate }}</ion-list-header>
        <section class="card fields" [class.facts]="request.showsEarlierRequest()"><ng-content /></section>
        <ng-content select="[slot=after]" />
        <app-file-field
          heading="Comprovantes"
          uploadErrorText="Erro ao salvar o comprovante"
          [formField]="receipts()"
          [emptyText]="receiptsHint()"
          [pickerOptions]="receiptOptions"
        />
      }
    </ion-content>
    @if (request.requestAwaitingDecision() && showsFieldsWhileUndecided()) {
      <ion-footer>
        <ion-toolbar>
          <ion-title size="small">{{ 'Há uma solicitação de alteração pendente' | translate }}</ion-title>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  encapsulation: ViewEncapsulation.None,
  styles: `
    app-change-request-form {
      display: contents;

      .card > h3 {
        margin: 12px 16px 0;
        color: var(--muted);
        font-size: 0.875rem;
      }

      .reason {
        padding: 4px 16px 0;
      }
    }
  `,
})
export class ChangeRequestForm {
  readonly heading = input.required<string>();
  /**
   * The question that the user must confirm before the request is sent. Without a question, the request is sent at
   * once.
   */
  readonly question = input<string>();
  readonly questionHeader = input('Confirmação da Solicitação');
  /** True if the user must answer the question before the form is checked for errors. */
  readonly asksBeforeValidation = input(false, { transform: booleanAttribute });
  /**
   * True if the fields stay visible while HR has not decided on an earlier request. If false, a note about the earlier
   * request replaces the fields.
   */
  readonly showsFieldsWhileUndecided = input(false, { transform: booleanAttribute });
  readonly receipts = input.required<FieldTree<readonly FileTO[]>>();
  /** Explains which receipts HR accepts. */
  readonly receiptsHint = input.required<string>();

  private readonly messages = inject(Messages);
  private readonly withdrawal = inject(Withdrawal);
  protected readonly dialog = inject(FormDialog);
  protected readonly navigation = inject(Navigation);
  protected readonly request = inject(ChangeRequest);

  /** Width and height are equal, so that portrait and landscape photos get the same resolution. */
  protected readonly receiptOptions = { size: { width: 720, height: 720 } };

  protected readonly toUndecidedNote = (date: string | null) =>
    this.messages.translate(
      'Foi realizada uma solicitação em {{date}} que está em andamento. Aguarde a conclusão para solicitar uma nova alteração.',
      { date: date ?? '' },
    );

  /** Closes the form. If the request may have reached the server, the page below the form refreshes. */
  protected readonly cancel = () => this.dialog.close(this.dialog.draft?.mayFormHaveReachedServer());

  protected readonly save = async (): Promise<void> => {
    if (!this.asksBeforeValidation() && !this.request.validateForm()) return;
    const question = this.question();
    const isConfirmed =
      !question ||
      (await this.messages.presentQuestion(this.questionHeader(), question, 'Confirmar', 'Cancelar'));
    if (!isConfirmed || !this.request.validateForm() || !(await this.dialog.saveWithoutClosing())) return;
    await this.dialog.close(true);
    void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
  };

  protected async withdrawRequest(): Promise<void> {
    const question = 'Deseja Excluir a Solicitação ?';
    if (
      await this.withdrawal.confirmAndWithdrawRequest({
        question,
        ...this.request.createServerCallsToWithdrawRequest(),
      })
    )
      await this.dialog.close(true);
  }
}
