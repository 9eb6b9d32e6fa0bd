import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';

/** The header of a detail page: a back button, the title, and the buttons that the page adds. */
@Component({
  selector: 'app-detail-header',
  imports: [ui, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /></ion-buttons>
        <ion-title>
          <span>{{ heading() | translate }}</span>
        </ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
  styles: ':host { display: contents }',
})
export class DetailHeader {
  readonly heading = input.required<string>();
}
