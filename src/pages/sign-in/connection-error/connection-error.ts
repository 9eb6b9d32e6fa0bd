import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { sadOutline } from 'ionicons/icons';
import { AuthService } from '../../../services/server/auth';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ui } from '../../../shared/ui';

addIcons({ sadOutline });

/** Displayed if the server doesn't respond when the app starts. The user can try again without signing in. */
@Component({
  selector: 'page-connection-error',
  imports: [ui, EmptyCard, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title
          ><span>{{ 'Erro de Conexão' | translate }}</span></ion-title
        >
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <app-empty-card icon="sad-outline" heading="Ops...">
        <p>{{ 'Parece que você está com problemas de conexão' | translate }}</p>
        <ion-button fill="clear" class="ion-text-wrap" (click)="tryReconnect()">
          {{ 'Tentar Reconectar' | translate }}
        </ion-button>
      </app-empty-card>
    </ion-content>
  `,
})
export class ConnectionErrorPage {
  private readonly auth = inject(AuthService);

  protected tryReconnect(): void {
    void this.auth.checkLogin();
  }
}
