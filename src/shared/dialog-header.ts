import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from './ui';

/** The header of a dialog: the way out, the title, and the buttons put inside. */
@Component({
  selector: 'app-dialog-header',
  imports: [ui, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        @if (canCancel()) {
          <ion-buttons slot="start">
            <ion-button (click)="cancelled.emit()">{{ cancelText() | translate }}</ion-button>
          </ion-buttons>
        }
        <ion-title>
          <span>{{ heading() | translate }}</span>
        </ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-title {
      padding-inline: 8px;
      font-size: 18px;
    }
    /* On the narrowest phones one word must still fit between two buttons. */
    @media (max-width: 340px) {
      ion-title {
        padding-inline: 2px;
        font-size: 13px;
      }
    }
    /* Between two buttons, a long title needs a second line. */
    ion-title span {
      display: block;
      white-space: normal;
      line-height: 1.15;
    }
  `,
})
export class DialogHeader {
  readonly heading = input.required<string>();
  readonly canCancel = input(true);
  readonly cancelText = input('Cancelar');
  readonly cancelled = output();
}
