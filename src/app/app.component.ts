import { afterNextRender, Component, computed, ElementRef, inject, viewChild } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import { IonNav } from '@ionic/angular/ion-nav';
import { IonSplitPane } from '@ionic/angular/ion-split-pane';
import { Account } from '../services/account';
import { Menu } from '../services/menu';
import { ui } from '../shared/ui';
import { Cover } from './cover';
import { MenuDock } from '../navigation/menu-dock';
import { Navigation } from '../navigation/navigation';
import { Session } from './session';
import { SideMenu } from './side-menu';
import { Whereabouts } from '../navigation/whereabouts';

@Component({
  selector: 'app-root',
  imports: [ui, IonNav, IonSplitPane, Cover, SideMenu],
  template: `
    <ion-app>
      <ion-split-pane contentId="main" [when]="dock.isOpen()">
        <ion-menu contentId="main" type="reveal" [disabled]="true">
          @if (isSignedIn() && session.cover() !== 'starting') {
            <!-- Nobody sees it yet, and the first screen is in a hurry. -->
            @defer (on idle(1000)) {
              <!-- Escape closes a menu that slid in; beside the screens it would only take the focus away. -->
              <app-side-menu (keydown.escape)="dock.isOpen() && $event.stopPropagation()" />
            }
          }
        </ion-menu>
        <div id="main">
          <ion-nav [inert]="session.cover() !== undefined" />
          @if (session.cover(); as state) {
            <app-cover [state]="state" (menu)="sideMenu.open()" (retry)="session.retry()" />
          }
        </div>
      </ion-split-pane>
    </ion-app>
  `,
  styles: `
    #main {
      flex: 1;
      position: relative;
      overflow: hidden;
    }
    ion-split-pane {
      --side-min-width: 288px;
      --side-max-width: 288px;
    }
    /* Nobody has signed in yet. */
    ion-menu:not(.menu-enabled) {
      display: none;
    }
  `,
})
export class AppComponent {
  protected readonly sideMenu = inject(MenuController);
  protected readonly dock = inject(MenuDock);
  protected readonly session = inject(Session);
  private readonly account = inject(Account);
  private readonly menu = inject(Menu);
  protected readonly isSignedIn = computed(
    () => this.account.loggedUser() !== undefined || this.menu.leftMenu().length > 0,
  );
  private readonly nav = viewChild.required<IonNav, ElementRef<HTMLIonNavElement>>(IonNav, {
    read: ElementRef,
  });

  constructor() {
    const navigation = inject(Navigation);
    inject(Whereabouts).watch();
    afterNextRender(() => {
      navigation.attach(this.nav().nativeElement);
      this.session.start();
    });
  }
}
