import { Component, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { checkboxOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { Ticket } from '../records';
import { serviceDeskErrorOr } from '../service-desk-client';
import { ServiceDeskGateway } from '../service-desk-gateway';
import { TicketRow } from '../ticket-row';

addIcons({ checkboxOutline });

/** The tickets that wait for the user's approval. */
@Component({
  selector: 'page-service-desk-pending-solicitation',
  imports: [ui, EmptyCard, ListContent, PodHeader, TicketRow],
  template: `
    <app-pod-header page="ServiceDesk" heading="Aprovações Pendentes" />
    <app-list-content [list]="tickets" [toErrorHeading]="toListError">
      <ion-list class="card">
        <app-ticket-row *row="let ticket of tickets" [ticket]="ticket" (click)="openTicket(ticket)">
          @if (ticket.tenant; as tenant) {
            <ion-badge>{{ tenant }}</ion-badge>
          }
        </app-ticket-row>
      </ion-list>
      <app-empty-card icon="checkbox-outline" heading="Não há registros" />
    </app-list-content>
  `,
})
export class ServiceDeskPendingSolicitation {
  private readonly gateway = inject(ServiceDeskGateway);
  private readonly navigation = inject(Navigation);

  protected readonly tickets = new PagedList<Ticket>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.gateway.listTicketsToApprove(),
  );
  protected readonly toListError = serviceDeskErrorOr(
    'O sistema de service desk apresentou um erro para listar os chamados. Deseja tentar novamente?',
  );

  protected async openTicket(ticket: Ticket): Promise<void> {
    await this.navigation.openModal('ServiceDeskPendingSolicitationDetail', { selectedService: ticket });
    this.tickets.reload();
  }
}
