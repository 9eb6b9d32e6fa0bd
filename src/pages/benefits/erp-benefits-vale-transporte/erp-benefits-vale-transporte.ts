import { Component, computed, inject, input, signal } from '@angular/core';
import { validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { add, busOutline } from 'ionicons/icons';
import type { LoggedUserMobileTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { RequestLists } from '../../../shared/change-request/request-lists';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LocalNumberPipe } from '../../../shared/local-number';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';
import type { ErpRequestDetailTO } from '../records';

addIcons({ add, busOutline });

interface OnibusRotaTO {
  id: number;
  linha: string;
}

interface SelectedBusLine {
  linha: string;
  erpRotaId: number;
  qtd: number;
}

/** The form for requesting transport vouchers for the bus lines that the user takes. */
@Component({
  selector: 'page-erp-benefits-vale-transporte',
  imports: [ui, formUi, EmptyCard, LocalNumberPipe, RemoveButton, TranslatePipe],
  providers: [formDialog],
  template: `
    <app-form-header heading="Vale Transporte" saveLabel="Salvar" [save]="save" />
    <ion-content>
      @if (availableBusLines()?.length) {
        <ion-list-header>{{ 'Linhas Disponíveis' | translate }}</ion-list-header>
        <section class="card fields">
          <ion-select
            fill="outline"
            labelPlacement="stacked"
            interface="popover"
            [isWrong]="hasTriedToAddBusLine() && !busLineToAdd()"
            [label]="'Linha' | translate"
            [placeholder]="'Selecione a linha' | translate"
            [errorText]="(hasTriedToAddBusLine() ? 'Selecione uma linha.' : '') | translate"
            [value]="busLineToAdd()"
            (ionChange)="busLineToAdd.set($event.detail.value)"
          >
            @for (line of availableBusLines(); track line.id) {
              <ion-select-option [value]="line">{{ line.linha }}</ion-select-option>
            }
          </ion-select>
          <div class="amount">
            <ion-input
              type="number"
              inputmode="numeric"
              min="1"
              fill="outline"
              labelPlacement="stacked"
              [isWrong]="hasTriedToAddBusLine() && !(voucherQuantityToAdd() > 0)"
              [label]="'Qtd.' | translate"
              [placeholder]="'Digite quantidade' | translate"
              [errorText]="'Digite uma quantidade maior que zero.' | translate"
              [value]="voucherQuantityToAdd() || ''"
              (ionInput)="voucherQuantityToAdd.set(+($event.detail.value ?? 0))"
              (keydown.enter)="addBusLineIfValid()"
            />
            <ion-button fill="outline" (click)="addBusLineIfValid()">
              <ion-icon slot="start" name="add" aria-hidden="true" />
              {{ 'Adicionar' | translate }}
            </ion-button>
          </div>
        </section>
        <ion-list-header>{{ 'Linhas Selecionadas' | translate }}</ion-list-header>
        <ion-list class="card">
          @for (selectedLine of form.rotas().value(); track $index) {
            <ion-item>
              <ion-icon slot="start" name="bus-outline" aria-hidden="true" />
              <ion-label class="ion-text-wrap">
                <h3>{{ selectedLine.linha }}</h3>
                <p>{{ 'Quantidade:' | translate }} {{ selectedLine.qtd | localNumber }}</p>
              </ion-label>
              <app-remove-button slot="end" [itemName]="selectedLine.linha" (click)="removeRota($index)" />
            </ion-item>
          } @empty {
            <ion-item lines="none">
              <ion-label color="medium">{{ 'Selecione a linha de Ônibus' | translate }}</ion-label>
            </ion-item>
          }
        </ion-list>
      } @else if (availableBusLines()) {
        <app-empty-card icon="bus-outline" heading="Não há a linhas de Ônibus cadastradas">
          {{ 'Entre em contado com a administração' | translate }}
        </app-empty-card>
      }
    </ion-content>
  `,
  styles: `
    .amount {
      display: flex;
      align-items: start;
      gap: 12px;
    }
    ion-input {
      min-width: 0;
    }
    ion-button {
      flex: none;
      height: 56px;
      margin: 0;
    }
  `,
})
export class ErpBenefitsValeTransportePage {
  readonly loggedUser = input<LoggedUserMobileTO>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly dialog = inject(FormDialog);
  private readonly requestLists = inject(RequestLists);
  private readonly messages = inject(Messages);

  protected readonly availableBusLines = signal<readonly OnibusRotaTO[] | undefined>(undefined);
  protected readonly busLineToAdd = signal<OnibusRotaTO | undefined>(undefined);
  protected readonly voucherQuantityToAdd = signal(0);
  private readonly lastAddedBusLine = signal<SelectedBusLine | undefined>(undefined);
  private readonly isSelectedBusLineNotAdded = computed(
    () =>
      !!this.busLineToAdd() &&
      (this.lastAddedBusLine()?.erpRotaId !== this.busLineToAdd()?.id ||
        this.lastAddedBusLine()?.qtd !== this.voucherQuantityToAdd()),
  );
  /** True once the user has tried to add a bus line. Empty fields are then marked as errors. */
  protected readonly hasTriedToAddBusLine = signal(false);

  protected readonly form = this.dialog.createForm({
    value: { rotas: [] as readonly SelectedBusLine[] },
    rules: ({ rotas }) => validate(rotas, ({ value }) => (value().length ? undefined : { kind: 'required' })),
    loadInitialValue: async () => {
      const outcome = await this.busy.run(
        this.api.getList<OnibusRotaTO>(
          path`/erp/request/manager/onibusRotas/list/${this.loggedUser()?.companyId ?? 0}`,
        ),
        'Erro ao obter linhas disponíveis',
      );
      if (outcome.ok) this.availableBusLines.set(outcome.value);
      else await this.dialog.close(true);
      return undefined;
    },
    send: (value) => this.api.send('POST', '/erp/request/valeTransporte/', value),
    record: {
      load: (id) => this.api.get<ErpRequestDetailTO>(path`/erp/request/valeTransporte/${id}`),
      read: ({ rotas }) => ({
        rotas: rotas?.map(({ erpRotaId, qtd }) => ({ linha: erpRotaId?.linha, qtd })),
      }),
    },
    duplicateCheck: () =>
      this.requestLists.loadByType('USER_BENEFITS', (kind) => kind === 'Auxílio Vale Transporte'),
    withdraw: (request) => this.requestLists.withdrawUndecidedRequest('/erp/request/valeTransporte', request),
    failureMessage: () => {
      void this.messages.presentSimpleAlert(
        'Atenção !',
        'Não foi possível realizar esta Solicitação. Verifique se você já possui uma solicitação de vale transporte em tramitação.',
      );
      return '';
    },
  });

  protected readonly save = async (): Promise<void> => {
    if (this.isSelectedBusLineNotAdded()) {
      const shouldAddLine = await this.choices.letUserChoose(
        [
          { text: 'Adicionar e salvar', value: true },
          { text: 'Salvar sem a linha', value: false },
        ],
        'A linha escolhida ainda não foi adicionada',
      );
      if (shouldAddLine === undefined || (shouldAddLine && !this.addBusLineIfValid())) return;
    }
    if (await this.dialog.save())
      void this.messages.presentToast('Solicitação concluída com Sucesso', 'success');
  };

  protected addBusLineIfValid(): boolean {
    this.hasTriedToAddBusLine.set(true);
    const [line, qtd] = [this.busLineToAdd(), this.voucherQuantityToAdd()];
    if (!line || !(qtd > 0)) return false;
    const selectedLine = { linha: line.linha, erpRotaId: line.id, qtd };
    this.lastAddedBusLine.set(selectedLine);
    this.changeAddedLines((selectedLines) => [...selectedLines, selectedLine]);
    return true;
  }

  protected removeRota(busLineIndex: number): void {
    this.changeAddedLines((selectedLines) => selectedLines.filter((_, i) => i !== busLineIndex));
  }

  private changeAddedLines(
    update: (selectedLines: readonly SelectedBusLine[]) => readonly SelectedBusLine[],
  ): void {
    const selectedLines = this.form.rotas();
    selectedLines.value.update(update);
    selectedLines.markAsDirty();
  }
}
