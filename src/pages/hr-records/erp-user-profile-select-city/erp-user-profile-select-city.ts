import { Component, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { locationOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { SearchList } from '../../../shared/lists/search-list';
import { SearchPicker } from '../../../shared/people/search-picker';
import { ui } from '../../../shared/ui';

addIcons({ locationOutline });

/** A dialog for searching a city by its name. Returns the name of the selected city. */
@Component({
  selector: 'page-erp-user-profile-select-city',
  imports: [ui, EmptyCard, SearchPicker],
  template: `
    <app-search-picker [list]="cities" placeholder="Digite o nome da Cidade..." (closed)="navigation.close()">
      @if (cities.rows().length) {
        <ion-list>
          <ion-item *row="let city of cities" button [detail]="false" (click)="navigation.close(city.name)">
            <ion-label>{{ city.name }}</ion-label>
          </ion-item>
        </ion-list>
      } @else if (cities.hasSearchFoundNothing()) {
        <app-empty-card icon="location-outline" heading="Nenhuma cidade encontrada" />
      }
    </app-search-picker>
  `,
})
export class ErpUserProfileSelectCity {
  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);

  protected readonly cities = new SearchList((text) =>
    this.api.get<{ name: string }[]>('/system/cities', { text }),
  );
}
