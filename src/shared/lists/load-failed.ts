import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { cloudOfflineOutline } from 'ionicons/icons';
import { ui } from '../ui';
import { EmptyCard } from './empty-card';
import { retryWhenBack } from './retry-when-back';

addIcons({ cloudOfflineOutline });

/** Stands in place of what could not be loaded, and lets the user ask for it again. */
@Component({
  selector: 'app-load-failed',
  imports: [ui, EmptyCard, TranslatePipe],
  template: `
    <app-empty-card icon="cloud-offline-outline" [heading]="heading()">
      <ion-button fill="clear" (click)="retry.emit()">{{ 'Tentar novamente' | translate }}</ion-button>
    </app-empty-card>
  `,
})
export class LoadFailed {
  readonly heading = input('Não foi possível carregar');
  readonly retry = output();

  constructor() {
    retryWhenBack(this.retry);
  }
}
