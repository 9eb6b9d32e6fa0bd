import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import { ui } from '../../shared/ui';

addIcons({ informationCircleOutline });

/** A link to the page that explains terms such as "Período Aquisitivo". */
@Component({
  selector: 'app-info-item',
  imports: [ui, TranslatePipe],
  template: `
    <ion-list class="card">
      <ion-item button (click)="navigation.push('VacationsInfoPage')">
        <ion-icon slot="start" name="information-circle-outline" aria-hidden="true" />
        <ion-label class="ion-text-wrap">{{ 'Informações & Perguntas Frequentes' | translate }}</ion-label>
      </ion-item>
    </ion-list>
  `,
})
export class InfoItem {
  protected readonly navigation = inject(Navigation);
}
