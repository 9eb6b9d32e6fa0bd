import { Component } from '@angular/core';
import { addIcons } from 'ionicons';
import { checkbox, list } from 'ionicons/icons';
import { type Tab, Tabs } from '../../../shared/headers/tabs';

addIcons({ checkbox, list });

/** The tabs of the service desk: the user's own tickets, and the tickets that wait for the user's approval. */
@Component({
  selector: 'page-service-desk-root',
  imports: [Tabs],
  template: '<app-tabs [hasTabsAtTop]="true" [resetsOnReturn]="false" [tabs]="tabs" />',
})
export class ServiceDesk {
  protected readonly tabs: Tab[] = [
    { page: 'ServiceDeskHome', title: 'Meus Chamados', icon: 'list' },
    { page: 'ServiceDeskPendingSolicitation', title: 'Aprovações Pendentes', icon: 'checkbox' },
  ];
}
