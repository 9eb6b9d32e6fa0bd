import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, fileTrayOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { StatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import type { Ticket } from '../records';
import { serviceDeskErrorOr } from '../service-desk-client';
import { ServiceDeskGateway } from '../service-desk-gateway';
import { CLOSED_TICKET_STATUS, convertSearchTextToTicketFilter, ticketStatuses } from '../statuses';
import { TicketRow } from '../ticket-row';

addIcons({ createOutline, fileTrayOutline });

/** The user's own tickets in the external service desk. */
@Component({
  selector: 'page-service-desk',
  imports: [ui, EmptyCard, ListContent, PodHeader, StatusBadge, TicketRow, TranslatePipe],
  template: `
    <app-pod-header page="ServiceDesk" heading="Meus Chamados">
      <ion-button [attr.aria-label]="'Solicitar' | translate" (click)="createTicket()">
        <ion-icon slot="icon-only" name="create-outline" />
      </ion-button>
      <ion-toolbar>
        <ion-searchbar
          [placeholder]="'Status ou Número...' | translate"
          [debounce]="1500"
          [(search)]="searchText"
        />
      </ion-toolbar>
    </app-pod-header>
    <app-list-content [list]="tickets" [toErrorHeading]="toListError">
      <ion-list class="card">
        <app-ticket-row *row="let ticket of tickets" [ticket]="ticket" (click)="openTicketOrSurvey(ticket)">
          <app-status-badge [status]="ticket.status" [statusTable]="statuses" />
          @if (canUserRateTicket(ticket)) {
            <ion-badge color="warning">{{ 'Avaliação disponível' | translate }}</ion-badge>
          }
        </app-ticket-row>
      </ion-list>
      <app-empty-card icon="file-tray-outline" heading="Não há registros" />
    </app-list-content>
  `,
})
export class ServiceDeskHome {
  private readonly choices = inject(Choices);
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly searchText = signal('');
  protected readonly tickets = new PagedList<Ticket>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.gateway.listTickets(
      convertSearchTextToTicketFilter(this.searchText(), (phrase) => this.messages.translate(phrase)),
    ),
  );
  protected readonly statuses = ticketStatuses;
  protected readonly toListError = serviceDeskErrorOr(
    'O sistema de service desk apresentou um erro para listar os chamados. Deseja tentar novamente?',
  );

  protected canUserRateTicket({ isRated, status }: Ticket): boolean {
    return isRated === false && status === CLOSED_TICKET_STATUS;
  }

  protected async createTicket(): Promise<void> {
    if (!(await this.navigation.openModal('ServiceDeskFormPage'))) return;
    this.searchText.set('');
    this.tickets.reloadAndScrollToTop();
  }

  protected async openTicketOrSurvey(ticket: Ticket): Promise<void> {
    const page = this.canUserRateTicket(ticket)
      ? await this.choices.letUserChoose<'ServiceDeskDetailPage' | 'ServiceDeskAvaliationPage'>(
          [
            { text: 'Abrir Detalhes', value: 'ServiceDeskDetailPage' },
            { text: 'Realizar Pesquisa', value: 'ServiceDeskAvaliationPage' },
          ],
          'Selecione',
        )
      : 'ServiceDeskDetailPage';
    if (!page) return;
    await this.navigation.openModal(page, { selectedService: ticket });
    this.tickets.reload();
  }
}
