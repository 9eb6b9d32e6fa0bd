import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';

/** An empty dialog that no button opens, because folders are created on the company's website and not in the app. */
@Component({
  selector: 'page-cms-folder-form',
  imports: [ui, DialogHeader, TranslatePipe],
  template: `
    <app-dialog-header heading="Criar Pasta" (cancelled)="navigation.close()">
      <ion-button disabled>{{ 'Publicar' | translate }}</ion-button>
    </app-dialog-header>
    <ion-content />
  `,
})
export class CmsFolderFormPage {
  protected readonly navigation = inject(Navigation);
}
