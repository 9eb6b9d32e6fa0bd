import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { menuOutline } from 'ionicons/icons';
import { MenuDock } from '../../navigation/menu-dock';

addIcons({ menuOutline });

/** Opens and closes the side menu. Ionic's own menu button can't close the menu on desktop. */
@Component({
  selector: 'ion-menu-button',
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `
    <ion-button [attr.aria-label]="'Menu' | translate" (click)="menuDock.toggleSideMenu()">
      <ion-icon slot="icon-only" name="menu-outline" aria-hidden="true" />
    </ion-button>
  `,
})
export class MenuButton {
  protected readonly menuDock = inject(MenuDock);
}
