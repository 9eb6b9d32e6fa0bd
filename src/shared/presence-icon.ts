import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmarkCircle, closeCircle } from 'ionicons/icons';
import { ui } from './ui';

addIcons({ checkmarkCircle, closeCircle });

/** Shows whether a person was present or absent. Any other status has no icon. */
@Component({
  selector: 'app-presence-icon',
  imports: [ui, TranslatePipe],
  template: `
    @switch (status()) {
      @case ('COMPLETED') {
        <ion-icon name="checkmark-circle" color="secondary" [aria-label]="'Presente' | translate" />
      }
      @case ('PENDING') {
        <ion-icon name="close-circle" color="danger" [aria-label]="'Ausente' | translate" />
      }
    }
  `,
  styles: `
    ion-icon {
      display: block;
      font-size: 1.5rem;
    }
  `,
})
export class PresenceIcon {
  readonly status = input<string>();
}
