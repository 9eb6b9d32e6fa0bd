import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';

/** A placeholder for publishing podcasts. The server doesn't accept podcasts from the app yet. */
@Component({
  selector: 'page-podcast-form',
  imports: [ui, DialogHeader, TranslatePipe],
  template: `
    <app-dialog-header heading="Compartilhar" (cancelled)="dismiss()">
      <ion-button strong color="primary" disabled>{{ 'Publicar' | translate }}</ion-button>
    </app-dialog-header>
    <ion-content />
  `,
  styles: `
    :host {
      min-height: 240px;
    }
  `,
})
export class PodcastFormPage {
  private readonly navigation = inject(Navigation);

  protected dismiss(): void {
    void this.navigation.close();
  }
}
