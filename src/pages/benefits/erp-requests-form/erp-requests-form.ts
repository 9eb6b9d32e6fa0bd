import { Component, computed, inject, input, signal } from '@angular/core';
import { validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { cubeOutline, downloadOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { ErpDependenteTO, FileTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { PdfPresenter } from '../../../services/pdf-presenter';
import { Api, path } from '../../../services/server/api';
import { serverMessageOr } from '../../../services/server/server-errors';
import { RequestLists } from '../../../shared/change-request/request-lists';
import { FileField } from '../../../shared/files/file-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';
import { HealthPlanNotice } from '../health-plan-notice';
import { type ErpRequestDetailTO, requestPaths } from '../records';

addIcons({ cubeOutline, downloadOutline });

/** The form for requesting a benefit from HR, such as a life insurance or a benefit for a dependent. */
@Component({
  selector: 'page-erp-requests-form',
  imports: [ui, formUi, DialogHeader, FileField, HealthPlanNotice, TranslatePipe],
  providers: [formDialog],
  template: `
    @if (isLifeInsuranceRequest()) {
      <app-dialog-header heading="Solicitação" (cancelled)="dialog.close()" />
      <ion-content>
        <section class="steps">
          <h2>{{ 'Atenção colaborador !!' | translate }}</h2>
          <strong>
            {{ 'Siga os passos abaixo para realizar a solicitação do seu Seguro de Vida:' | translate }}
          </strong>
          @for (step of insuranceSteps; track step) {
            <p>{{ step | translate }}</p>
          }
        </section>
        <div class="buttons">
          <ion-button (click)="openLifeInsuranceDocument()">
            <ion-icon slot="start" name="download-outline" aria-hidden="true" />
            {{ 'Documento' | translate }}
          </ion-button>
          <ion-button color="secondary" (click)="dialog.runButtonActionOnce(confirmPaperFormHandedIn)">
            <ion-icon slot="start" name="cube-outline" aria-hidden="true" />
            {{ 'Depositei na urna' | translate }}
          </ion-button>
        </div>
      </ion-content>
    } @else {
      <app-form-header heading="Solicitação" saveLabel="Enviar" [save]="save" />
      <ion-content>
        @if (isRequestForDependent()) {
          <ion-list-header>{{ 'Dependente beneficiado' | translate }}</ion-list-header>
          <section class="card fields">
            <ion-select
              class="required"
              [formField]="form.dependent"
              label="Dependente"
              placeholder="Dependente que recebera o benefício..."
              (ionChange)="attachDependentFiles($event.detail.value)"
            >
              @for (dependent of dependents(); track dependent.id) {
                <ion-select-option [value]="dependent.id">{{ dependent.nome }}</ion-select-option>
              }
            </ion-select>
            @if (requestType() === 'planoSaude/dependente') {
              <app-health-plan-notice />
            }
          </section>
        }
        <app-file-field
          [formField]="form.files"
          heading="Anexar comprovantes e recibos"
          emptyText="Nenhuma anexo adicionado"
          uploadErrorText="Erro ao salvar comprovante"
          [pickerOptions]="receiptOptions"
        />
      </ion-content>
    }
  `,
  styles: `
    .steps {
      margin: var(--gap);
      padding: 16px;
      border-radius: var(--radius-inner);
      background: #fdecec;
      color: #7a1717;
    }
    h2 {
      margin-top: 0;
      font-size: 1.125rem;
    }
    .steps p {
      margin: 10px 0 0;
    }
    .buttons {
      display: flex;
      flex-wrap: wrap;
      gap: 12px;
      margin: var(--gap);
    }
    .buttons ion-button {
      flex: 1 1 180px;
      margin: 0;
    }
  `,
})
export class ErpRequestsFormPage {
  readonly requestType = input('');

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly requestLists = inject(RequestLists);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly pdfPresenter = inject(PdfPresenter);
  protected readonly dialog = inject(FormDialog);

  protected readonly insuranceSteps = [
    '1 - Faça o download do documento de seguro de vida abaixo.',
    '2 - Imprima, preencha e assine o documento.',
    '3 - Realize o depósito do documento na urna do seu CSC mais próximo.',
    "4 - Clique em 'Depositei na urna' para dar início ao processo de solicitação de seu Seguro de Vida.",
    '5 - Aguarde a análise do CSC.',
  ];
  /** Width and height are equal, so that portrait and landscape photos are scaled to the same size. */
  protected readonly receiptOptions = { size: { width: 650, height: 650 }, galleryQuality: 60 };
  protected readonly isLifeInsuranceRequest = computed(() => this.requestType() === 'seguroVida');
  protected readonly isRequestForDependent = computed(() => this.requestType().endsWith('/dependente'));
  protected readonly dependents = signal<readonly ErpDependenteTO[]>([]);

  protected readonly form = this.dialog.createForm({
    value: { dependent: null as number | null, files: [] as readonly FileTO[] },
    rules: (fields) => {
      validate(fields.dependent, ({ value }) =>
        this.isRequestForDependent() && !value()
          ? { kind: 'required', message: 'Selecione um dependente' }
          : undefined,
      );
      validate(fields.files, ({ value }) =>
        this.isLifeInsuranceRequest() || this.isRequestForDependent() || value().length
          ? undefined
          : { kind: 'required' },
      );
    },
    loadInitialValue: async () => {
      if (this.isRequestForDependent()) await this.loadDependents();
      return undefined;
    },
    parentId: this.requestType,
    send: ({ dependent, files }) =>
      this.isRequestForDependent()
        ? this.api.send('POST', `/erp/request/${this.requestType()}` + path`/${dependent ?? 0}`, files)
        : this.api.send('POST', `/erp/request/${this.requestType()}/`, { files }),
    record: {
      load: (id) => this.api.get<ErpRequestDetailTO>(`/erp/request/${this.requestType()}` + path`/${id}`),
      read: ({ dependente, files }) => ({
        // If the dependent is no longer in the list, this value is null, and the form's duplicate check ignores the
        // request.
        dependent: dependente && (this.dependents().find(({ nome }) => nome === dependente.nome)?.id ?? null),
        files,
      }),
    },
    duplicateCheck: () =>
      this.requestLists.loadByType('USER_BENEFITS', (kind) => requestPaths[kind] === this.requestType()),
    withdraw: (request) =>
      this.requestLists.withdrawUndecidedRequest(`/erp/request/${this.requestType()}`, request),
    failureMessage: serverMessageOr(
      'Não foi possível realizar esta Solicitação. Verifique se você já possui uma solicitação deste tipo em tramitação',
    ),
  });

  protected readonly save = async (): Promise<void> => {
    if (!this.dialog.validateBeforeSaving()) return;
    const isConfirmed = await this.choices.letUserChoose(
      [{ text: 'Sim', value: true }],
      'Você confirma a solicitação ?',
    );
    if (isConfirmed) await this.dialog.save();
  };

  /** Replaces the attached files with the documents that HR already has about the selected dependent. */
  protected attachDependentFiles(dependentId: number): void {
    const files = this.dependents().find((dependent) => dependent.id === dependentId)?.files ?? [];
    this.form.files().value.set(files.map((file) => ({ ...file, hideDelete: true })));
  }

  protected openLifeInsuranceDocument(): Promise<void> {
    return this.pdfPresenter.loadAndShowPdf(
      this.api.postAndGetBlob('/erp/users/docs/seguroVida/generatePdf'),
      'Documento - Seguro de vida',
    );
  }

  protected readonly confirmPaperFormHandedIn = async (): Promise<void> => {
    const isConfirmed = await this.messages.presentQuestion(
      'Seguro de Vida',
      'Você confirma que já depositou a documentação na urna do CSC mais próximo e deseja dar início a sua solicitação ?',
      'Confirmar',
      'Cancelar',
    );
    if (isConfirmed) await this.dialog.save();
  };

  private async loadDependents(): Promise<void> {
    const outcome = await this.busy.run(
      this.api.getList<ErpDependenteTO>('/erp/users/dependentes'),
      'Erro ao carregar Dependentes',
    );
    if (!outcome.ok) return this.dialog.close();
    this.dependents.set(outcome.value);
    if (outcome.value.length) return;
    const wantsToAdd = await this.messages.presentQuestion(
      'Atenção!',
      'Você não possui nenhum dependente cadastrado.',
      'Cadastrar',
      'Ok',
    );
    if (wantsToAdd) await this.navigation.push('ErpUserProfileDependents');
    else await this.dialog.close();
  }
}
