import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { busOutline, cubeOutline } from 'ionicons/icons';
import { of } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../../services/server/request-retries';
import { requestStatuses } from '../../../shared/change-request/records';
import { Withdrawal } from '../../../shared/change-request/withdrawal';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { FactRow } from '../../../shared/fact-row';
import { FileRow } from '../../../shared/files/file-row';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { LoadingShape } from '../../../shared/lists/loading-shape';
import { LocalNumberPipe } from '../../../shared/local-number';
import { PersonRow } from '../../../shared/people/person-row';
import { StatusBadge } from '../../../shared/status-badge';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { type ErpRequestDetailTO, requestPaths } from '../records';

addIcons({ busOutline, cubeOutline });

const financialAids = ['Material Escolar', 'Mensalidade Escolar', 'Auxílio Moradia', 'Auxílio Creche'];
const REQUEST_LOAD_ERROR_TEXT = 'Houve um erro ao carregar os detalhes da solicitação.';

/** A request to HR, with its status and the people who have handled it. */
@Component({
  selector: 'page-erp-requests-detail',
  imports: [
    ui,
    LocalDatePipe,
    DialogHeader,
    FactRow,
    FileRow,
    LoadingShape,
    LocalNumberPipe,
    PersonRow,
    SpanHtml,
    StatusBadge,
    TranslatePipe,
  ],
  template: `
    <app-dialog-header heading="Detalhes" cancelText="Fechar" (cancelled)="navigation.close()">
      @if (hrRequest()?.status === 'REQUESTED') {
        <ion-button color="danger" (click)="withdrawHrRequest()">{{ 'Excluir' | translate }}</ion-button>
      }
    </app-dialog-header>
    <ion-content>
      <section class="card">
        <app-fact-row label="Solicitação">{{ requestTypeLabel() | translate }}</app-fact-row>
        @if (hrRequest(); as detail) {
          @if (requestedBadgeOrPlanName(); as kind) {
            <app-fact-row label="Tipo">{{ kind | translate }}</app-fact-row>
          }
          @if (detail.dependente?.nome || detail.dependente?.grauParentesco) {
            <app-fact-row label="Nome do Dependente">
              {{ detail.dependente?.nome || ('Nome Não Informado' | translate) }}
            </app-fact-row>
            <app-fact-row label="Grau de Parentesco">{{ detail.dependente?.grauParentesco }}</app-fact-row>
          }
          <app-fact-row label="Status">
            <app-status-badge [status]="detail.status" [statusTable]="statuses" />
          </app-fact-row>
          @if (detail.status === 'IN_URN') {
            <app-fact-row label="Documentação depositada na Urna do CSC em">
              {{ detail.inUrnOn | localDate: 'shortDate' }}
            </app-fact-row>
          }
          @if (detail.status === 'FINISHED' && isRequestForFinancialAid()) {
            <app-fact-row label="Valor aprovado">R\${{ detail.value | localNumber }}</app-fact-row>
          }
        }
      </section>
      @if (!hrRequest()) {
        <app-loading-shape />
      }
      @if (hrRequest()?.rotas?.length) {
        <ion-list-header>{{ 'Linhas de ônibus solicitadas' | translate }}</ion-list-header>
        <ion-list class="card">
          @for (busLine of hrRequest()?.rotas; track $index) {
            <ion-item>
              <ion-icon slot="start" name="bus-outline" aria-hidden="true" />
              <ion-label class="ion-text-wrap">
                <h3>{{ busLine.erpRotaId?.linha }}</h3>
                <p>{{ 'Quantidade:' | translate }} {{ busLine.qtd | localNumber }}</p>
              </ion-label>
            </ion-item>
          }
        </ion-list>
      }
      @for (step of requestStatusHistory(); track step.text) {
        <ion-list-header>{{ step.text | translate }}</ion-list-header>
        <ion-list class="card">
          <app-person-row
            lines="none"
            [user]="step.by ?? unknownPerson"
            [button]="!!step.by"
            (click)="step.by && navigation.push('DirectoryDetail', { selectedUser: step.by })"
          >
            <p>{{ 'Data:' | translate }} {{ step.on | localDate: 'shortDate' }}</p>
          </app-person-row>
        </ion-list>
      }
      @if (hrRequest()?.status === 'REJECTED' && hrRequest()?.message; as message) {
        <ion-list-header>{{ 'Motivo' | translate }}</ion-list-header>
        <section class="card text"><spanHTML [code]="message" /></section>
      }
      @if (hrRequest()?.status === 'WAITING_USER') {
        <section class="card text">
          <strong>{{ 'Instruções:' | translate }}</strong>
          @for (step of depositInstructions; track step) {
            <p>{{ step | translate }}</p>
          }
        </section>
      }
      @if (hrRequest()?.files; as files) {
        <ion-list-header>
          {{ (tipoString() === 'Previdência Privada' ? 'Documentos' : 'Comprovantes') | translate }}
        </ion-list-header>
        <ion-list class="card">
          @for (file of files; track $index) {
            <app-file-row [file]="file" />
          }
        </ion-list>
      }
      @if (hrRequest()?.status === 'WAITING_USER') {
        <ion-button class="deposit" expand="block" color="secondary" (click)="confirmPaperFormHandedIn()">
          <ion-icon slot="start" name="cube-outline" aria-hidden="true" />
          {{ 'Depositei na urna' | translate }}
        </ion-button>
      }
    </ion-content>
  `,
  styles: `
    .text {
      padding: 16px;
    }
    .text p {
      margin: 10px 0 0;
    }
    .deposit {
      margin: var(--gap);
    }
  `,
})
export class ErpRequestsDetail {
  readonly tipoString = input('');
  readonly id = input<number>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly withdrawal = inject(Withdrawal);
  protected readonly navigation = inject(Navigation);

  protected readonly statuses = requestStatuses;
  protected readonly unknownPerson: UserTO = { id: 0 };
  protected readonly depositInstructions = [
    '1º - Faça Download e Imprima o documento abaixo (3 cópias).',
    '2º - Preencha e assine o formulário.',
    '3º - Deposite dois formulários na urna do CSC (uma cópia fica com você).',
    '4º - Volte aqui e clique em "Depositei na urna" para dar continuidade ao processo.',
  ];

  protected readonly hrRequest = signal<ErpRequestDetailTO | undefined>(undefined);
  protected readonly requestTypeLabel = computed(() =>
    this.tipoString() === 'Crachá' ? '2ª Via de Crachá' : this.tipoString(),
  );
  protected readonly isRequestForFinancialAid = computed(() => financialAids.includes(this.tipoString()));
  /** The type of badge or plan that the user has requested. Displayed once HR has approved the request. */
  protected readonly requestedBadgeOrPlanName = computed(() => {
    const detail = this.hrRequest();
    if (!detail || !['INPROGRESS', 'FINISHED'].includes(detail.status)) return undefined;
    switch (this.tipoString()) {
      case 'Crachá':
        return detail.kitCracha ? 'Kit Crachá (Cartão + Cordão)' : 'Crachá (Cartão)';
      case 'Plano de Saúde':
        return detail.planoDeSaude || 'Não Informado';
      case 'Plano Odontológico':
        return detail.planoOdontologico || 'Não Informado';
      default:
        return undefined;
    }
  });
  /** The completed steps of the request, each with its date and the responsible person. */
  protected readonly requestStatusHistory = computed(() => {
    const detail = this.hrRequest();
    if (!detail) return [];
    const { status } = detail;
    return [
      { text: 'Reprovada Por', at: ['REJECTED'], by: detail.cancelledBy, on: detail.cancelledOn },
      {
        text: 'Aprovado Por',
        at: ['INPROGRESS', 'FINISHED'],
        by: detail.inProgressBy,
        on: detail.inProgressOn,
      },
      {
        text: 'Aguardando documentação do Usuário por',
        at: ['WAITING_USER'],
        by: detail.waitingUserBy,
        on: detail.waitingUserOn,
      },
      { text: 'Finalizado Por', at: ['FINISHED'], by: detail.finishedBy, on: detail.finishedOn },
    ].filter(({ at }) => at.includes(status));
  });

  private readonly requestApiPath = computed(() => `/erp/request/${requestPaths[this.tipoString()]}`);

  constructor() {
    // Leaving the page stops the loading. Otherwise a late error message would appear on another page.
    effect((onCleanup) => {
      const loading = this.loadHrRequest().subscribe({
        next: (detail) => (detail ? this.hrRequest.set(detail) : void this.showLoadErrorAndClosePage()),
        error: () => void this.showLoadErrorAndClosePage(),
      });
      onCleanup(() => loading.unsubscribe());
    });
  }

  private loadHrRequest() {
    // The server may have kinds of requests that this version of the app doesn't know.
    if (!Object.hasOwn(requestPaths, this.tipoString())) return of(null);
    return this.api.get<ErpRequestDetailTO | null>(this.requestApiPath() + path`/${this.id() ?? 0}`);
  }

  private async showLoadErrorAndClosePage(): Promise<void> {
    void this.messages.presentToast(REQUEST_LOAD_ERROR_TEXT, 'danger');
    await this.navigation.close();
  }

  protected async withdrawHrRequest(): Promise<void> {
    const body = { id: this.id(), status: this.hrRequest()?.status };
    const send = this.api.send('POST', `${this.requestApiPath()}/delete`, body);
    if (
      await this.withdrawal.confirmAndWithdrawRequest({
        question: 'Atenção !',
        withdrawalCall: send,
        statusCall: this.loadHrRequest(),
      })
    )
      await this.navigation.close(true);
  }

  protected async confirmPaperFormHandedIn(): Promise<void> {
    const isConfirmed = await this.messages.presentQuestion(
      'Previdência Privada',
      'Você confirma que já depositou a documentação na urna do CSC mais próximo e deseja dar continuidaqde a sua solicitação ?',
      'Confirmar',
      'Cancelar',
    );
    if (!isConfirmed) return;
    const address = path`/erp/request/previdenciaPrivada/${this.id() ?? 0}/inUrn`;
    const isRegistered = (detail: ErpRequestDetailTO | null) => detail?.status === 'IN_URN';
    const request = this.api
      .send('PUT', address)
      .pipe(ignoreErrorIfRequestSucceeded(this.loadHrRequest(), isRegistered, () => true));
    if (!(await this.busy.run(request)).ok)
      return this.messages.presentSimpleAlert(
        'Atenção !',
        'Não foi possível realizar esta Solicitação. Tente novamente.',
      );
    await this.navigation.close(true);
    void this.messages.presentToast('Solicitação atualizada com Sucesso', 'success');
  }
}
