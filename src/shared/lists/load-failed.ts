import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { cloudOfflineOutline, fileTrayOutline } from 'ionicons/icons';
import { isNotFoundError } from '../../services/server/server-errors';
import { ui } from '../ui';
import { EmptyCard } from './empty-card';
import { retryWhenOnlineOrUserReturns } from './retry-after-return';

addIcons({ cloudOfflineOutline, fileTrayOutline });

/** An error card with a button to try again. If the content was deleted, the card has no button. */
@Component({
  selector: 'app-load-failed',
  imports: [ui, EmptyCard, TranslatePipe],
  template: `
    @if (isContentDeleted()) {
      <app-empty-card icon="file-tray-outline" [heading]="heading() ?? 'Este conteúdo não existe mais'" />
    } @else {
      <app-empty-card icon="cloud-offline-outline" [heading]="heading() ?? 'Não foi possível carregar'">
        <ion-button fill="clear" (click)="retry.emit()">{{ 'Tentar novamente' | translate }}</ion-button>
      </app-empty-card>
    }
  `,
})
export class LoadFailed {
  readonly heading = input<string>();
  readonly error = input<unknown>();
  readonly retry = output();

  protected readonly isContentDeleted = computed(() => isNotFoundError(this.error()));

  constructor() {
    retryWhenOnlineOrUserReturns(this.retry);
  }
}
