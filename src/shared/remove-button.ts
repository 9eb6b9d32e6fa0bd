import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';
import { ui } from './ui';

addIcons({ close });

/**
 * A button that removes a row from a list:
 *
 *     <app-remove-button slot="end" [itemName]="user.name" (click)="remove(user)" />
 */
@Component({
  selector: 'app-remove-button',
  imports: [ui, TranslatePipe],
  template: `
    <ion-button
      size="default"
      fill="clear"
      color="danger"
      [attr.aria-label]="(label() | translate) + ' ' + (itemName() ?? '')"
    >
      <ion-icon slot="icon-only" name="close" />
    </ion-button>
  `,
})
export class RemoveButton {
  readonly label = input('Remover');
  readonly itemName = input<string>();
}
