import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { barChartOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { DatamartTO } from '../records';

addIcons({ barChartOutline });

/** The company's datamarts. Each datamart contains the indicators of one subject area. */
@Component({
  selector: 'page-warehouse',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="Warehouse" />
    <app-list-content [list]="datamarts">
      <ion-list class="card">
        <ion-item *row="let datamart of datamarts" button (click)="openDatamart(datamart)">
          <ion-label class="ion-text-wrap">
            <h2>{{ datamart.title }}</h2>
            <p>{{ datamart.description }}</p>
            <small>{{ 'Número de indicadores:' | translate }} {{ datamart.countDashIndicator }}</small>
          </ion-label>
        </ion-item>
      </ion-list>
      <app-empty-card icon="bar-chart-outline" heading="Nenhum Registro" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
  styles: `
    small {
      color: var(--muted);
    }
  `,
})
export class Warehouse {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly datamarts = new PagedList<DatamartTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/warehouse/0/datamart/list'),
  );

  protected openDatamart(selectedDatamart: DatamartTO): void {
    void this.navigation.push('WarehouseDatamartPage', { selectedDatamart });
  }
}
