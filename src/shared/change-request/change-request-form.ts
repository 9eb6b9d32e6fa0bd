import { DatePipe } from '@angular/common';
import { booleanAttribute, Component, inject, input, ViewEncapsulation } from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { timerOutline } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import { Busy } from '../../services/busy';
import { Messages } from '../../services/messages';
import { DialogHeader } from '../headers/dialog-header';
import { EmptyCard } from '../lists/empty-card';
import { FileField } from '../files/file-field';
import { FormDialog } from '../form/form-dialog';
import { formUi } from '../form/form-ui';
import { PersonRow } from '../people/person-row';
import type { FileTO } from '../../records/records';
import { SpanHtml } from '../text/span-html';
import { ui } from '../ui';
import { ChangeRequest } from './change-request';

addIcons({ timerOutline });

const INCOMPLETE = 'Favor preencher os campos obrigatórios';

/** The screen of a `ChangeRequest`; the fields of the record are put inside. */
@Component({
  selector: 'app-change-request-form',
  imports: [ui, formUi, DatePipe, DialogHeader, EmptyCard, FileField, PersonRow, SpanHtml, TranslatePipe],
  template: `
    @if (request.opened?.id() || request.waiting()) {
      <app-dialog-header [heading]="heading()" (cancelled)="dialog.close()">
        @if (request.opened?.statusString() === 'REQUESTED') {
          <ion-button color="danger" (click)="withdraw()">{{ 'Excluir' | translate }}</ion-button>
        }
      </app-dialog-header>
    } @else {
      <app-form-header [heading]="heading()" action="Salvar" explains [save]="save" />
    }
    <ion-content>
      @if (request.waiting(); as waiting) {
        <app-empty-card icon="timer-outline" heading="Já Existe uma Solicitação">
          Foi realizada uma solicitação em {{ waiting.createdOn | date: 'dd/MM/yyyy HH:mm' }} que está em
          andamento. Aguarde a conclusão para solicitar uma nova alteração.
        </app-empty-card>
      } @else {
        @if (request.refusal(); as refusal) {
          <ion-list-header>{{ 'Informações da Reprovação' | translate }}</ion-list-header>
          <ion-list class="card">
            @if (refusal.lastUpdatedBy; as user) {
              <h3>{{ 'Reprovada Por' | translate }}</h3>
              <app-person-row
                [user]="user"
                (click)="navigation.push('DirectoryDetail', { selectedUser: user })"
              >
                <p>{{ 'Data:' | translate }} {{ refusal.lastUpdatedOn | date: 'dd/MM/yyyy' }}</p>
              </app-person-row>
            }
            @if (refusal.message) {
              <h3>{{ 'Motivo' | translate }}</h3>
              <ion-item lines="none"><spanHTML [code]="refusal.message" /></ion-item>
            }
          </ion-list>
        }
        <ion-list-header>{{ 'Informações Gerais' | translate }}</ion-list-header>
        <section class="card fields" [class.facts]="request.opened?.id()"><ng-content /></section>
        <app-file-field
          heading="Comprovantes"
          failure="Erro ao salvar o comprovante"
          [formField]="receipts()"
          [hint]="hint()"
        />
      }
    </ion-content>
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
    }
  `,
})
export class ChangeRequestForm {
  readonly heading = input.required<string>();
  /** What the user confirms before the request goes out. */
  readonly question = input.required<string>();
  readonly questionHeader = input('Confirmação da Solicitação');
  /** The question comes before the form is checked. */
  readonly asksFirst = input(false, { transform: booleanAttribute });
  readonly receipts = input.required<FieldTree<readonly FileTO[]>>();
  /** Which receipts HR accepts. */
  readonly hint = input.required<string>();

  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  protected readonly dialog = inject(FormDialog);
  protected readonly navigation = inject(Navigation);
  protected readonly request = inject(ChangeRequest);

  protected readonly save = async (): Promise<void> => {
    if (!this.asksFirst() && !this.dialog.check(INCOMPLETE)) return;
    const isMeant = await this.messages.presentQuestion(
      this.questionHeader(),
      this.question(),
      'Confirmar',
      'Cancelar',
    );
    if (isMeant && (await this.dialog.save(INCOMPLETE)))
      void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
  };

  protected async withdraw(): Promise<void> {
    const isMeant = await this.messages.presentQuestion(
      'Deseja Excluir a Solicitação ?',
      'Você tem certeza de que deseja excluir a solicitação?',
      'Excluir',
      'Cancelar',
    );
    if (!isMeant) return;
    if ((await this.busy.run(this.request.withdraw())).ok) return this.dialog.close(true);
    await this.messages.presentSimpleAlert(
      'Erro',
      'Ocorreu um erro ao excluir a solicitação. Tente novamente.',
    );
  }
}
