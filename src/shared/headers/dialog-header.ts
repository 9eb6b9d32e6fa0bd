import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../ui';

/** The header of a dialog: a cancel button, the title, and the buttons that the dialog adds. */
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
    ion-buttons[slot='start'] ion-button {
      font-weight: 400;
    }
    ion-title {
      padding-inline: 8px;
      font-size: min(1.125rem, 5.7vw);

      &:first-child {
        padding-inline-start: 12px;
      }
    }
    /* On narrow phones, less padding leaves more room for the title. */
    @media (max-width: 374px) {
      ion-title:not(:first-child) {
        padding-inline: 2px;
      }
    }
    @media (max-width: 340px) {
      ion-title:has(+ :not(:empty)) {
        font-size: 0.8125rem;
      }
    }
  `,
})
export class DialogHeader {
  readonly heading = input.required<string>();
  readonly canCancel = input(true);
  readonly cancelText = input('Cancelar');
  readonly cancelled = output();
}
