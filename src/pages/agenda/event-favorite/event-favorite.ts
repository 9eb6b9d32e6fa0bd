import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendarOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { AgendaRow } from '../agenda-row';
import type { EventTO } from '../records';

addIcons({ calendarOutline });

/** The agenda items that the user has marked with a star. */
@Component({
  selector: 'page-event-favorite',
  imports: [ui, AgendaRow, EmptyCard, FooterPodsBar, ListContent, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="MyFavoriteEvents" heading="Eventos Favoritos" />
    <app-list-content [list]="events">
      <ion-list class="card">
        <app-agenda-row
          *row="let item of events"
          listKind="coming"
          [item]="item"
          [hasStripe]="false"
          (click)="navigation.push('EventsDetailPage', { selectedEvent: item })"
        />
      </ion-list>
      <app-empty-card icon="calendar-outline" heading="Nenhum Evento Favorito">
        <p>
          {{
            'Para adicionar um evento como favorito, acesse os detalhes do evento e toque na estrela da barra superior.'
              | translate
          }}
        </p>
      </app-empty-card>
    </app-list-content>
    <app-footer-pods-bar />
  `,
})
export class MyFavoriteEvents {
  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);
  protected readonly events = new PagedList<EventTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/events/favorite/list'),
  );
}
