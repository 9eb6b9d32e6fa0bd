import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, peopleOutline, personAddOutline, personOutline, trashOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { ErpDependenteTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Reasons } from '../../../services/reasons';
import { Api, path } from '../../../services/server/api';
import { CalendarDayPipe } from '../../../shared/dates/calendar-day';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';

addIcons({ createOutline, peopleOutline, personAddOutline, personOutline, trashOutline });

/** The user's dependents. A change appears in the list only after HR has approved the change. */
@Component({
  selector: 'page-erp-user-profile-dependents',
  imports: [ui, CalendarDayPipe, DetailHeader, EmptyCard, ListContent, TranslatePipe],
  template: `
    <app-detail-header heading="Gestão de Dependentes">
      <ion-button [attr.aria-label]="'Adicionar Dependente' | translate" (click)="openDependentForm()">
        <ion-icon slot="icon-only" name="person-add-outline" />
      </ion-button>
    </app-detail-header>
    <app-list-content [list]="dependents">
      <ion-list class="card">
        <ion-item *row="let dependent of dependents">
          <ion-icon slot="start" name="person-outline" aria-hidden="true" />
          <ion-label class="ion-text-wrap">
            <h3>{{ dependent.nome || ('Nome Não Informado' | translate) }}</h3>
            <p>{{ dependent.grauParentesco }}</p>
            <p>{{ 'Incluído em' | translate }} {{ dependent.dtInicio | calendarDay }}</p>
          </ion-label>
          <ion-buttons slot="end">
            <ion-button
              [attr.aria-label]="('Editar' | translate) + ' ' + (dependent.nome ?? '')"
              (click)="openDependentForm(dependent.id)"
            >
              <ion-icon slot="icon-only" name="create-outline" />
            </ion-button>
            <ion-button
              color="danger"
              [attr.aria-label]="('Remover' | translate) + ' ' + (dependent.nome ?? '')"
              (click)="requestDependentRemoval(dependent)"
            >
              <ion-icon slot="icon-only" name="trash-outline" />
            </ion-button>
          </ion-buttons>
        </ion-item>
      </ion-list>
      <app-empty-card icon="people-outline" heading="Não há Dependentes Cadastrados">
        <ion-button expand="block" (click)="openDependentForm()">{{
          'Adicionar Dependente' | translate
        }}</ion-button>
      </app-empty-card>
    </app-list-content>
  `,
  styles: `
    ion-icon[slot='start'] {
      margin-inline-end: 12px;
    }
  `,
})
export class ErpUserProfileDependents {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly reasons = inject(Reasons);

  protected readonly dependents = new PagedList<ErpDependenteTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/erp/users/dependentes'),
  );

  protected async openDependentForm(dependentId?: number): Promise<void> {
    if (await this.navigation.openModal('ErpUserProfileDependentsForm', { dependentId }))
      this.dependents.reload();
  }

  protected async requestDependentRemoval(dependent: ErpDependenteTO): Promise<void> {
    const isConfirmed = await this.messages.presentQuestion(
      'Confirmação dependentes',
      'Você confirma a alteração cadastral do Dependente ?',
      'Confirmar',
      'Cancelar',
    );
    if (!isConfirmed) return;
    const existingRequest = await this.busy.run(
      this.api.get<{ id?: number } | null>(path`/erp/users/dependentes/waiting/${dependent.id}`),
      'Erro ao carregar dados do Dependente',
    );
    if (!existingRequest.ok) return;
    if (existingRequest.value?.id)
      return this.messages.presentSimpleAlert(
        'Atenção !',
        'Já Existe uma solicitação de Alteração, Remoção, Plano Saúde ou Plano Odonto para o Dependente. Aguarde aprovação do RH.',
      );
    const userId = this.account.loggedUser()?.id;
    const removal = { ...dependent, parentDependentId: dependent.id, userId, type: 'REMOVER' };
    const outcome = await this.reasons.askForReasonAndSend({
      draftKey: `removal ${dependent.id}`,
      header: 'Digite os motivos da remoção do dependente',
      placeholder: 'Digite o motivo',
      confirmText: 'Salvar',
      emptyTextError: 'Digite o motivo da remoção',
      send: (reason) => this.api.send('POST', '/erp/users/dependentes/', removal, { reason }),
      failure: 'Erro ao solicitar remoção de Dependente',
    });
    if (!outcome?.ok) return;
    void this.messages.presentToast('Solicitação feita com sucesso. Aguarde a aprovação do RH', 'success');
  }
}
