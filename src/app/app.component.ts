import { NgComponentOutlet } from '@angular/common';
import { afterNextRender, Component, computed, effect, inject, resource } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { IonSplitPane } from '@ionic/angular/ion-split-pane';
import { MenuController } from '@ionic/angular/menu-controller';
import { CurrentPod } from '../navigation/current-pod';
import { MenuDock } from '../navigation/menu-dock';
import { hasPhysicalKeyboard } from '../platform/keyboard';
import { Account } from '../services/account';
import { importModuleWithRetry } from '../services/import-with-retry';
import { Menu } from '../services/menu';
import { ui } from '../shared/ui';
import { enableIonicAnimations } from './ionic-setup';
import { Session } from './session';
import { SplashScreen } from './splash-screen';

@Component({
  selector: 'app-root',
  imports: [ui, IonNav, IonSplitPane, SplashScreen, NgComponentOutlet],
  template: `
    <ion-app>
      <ion-split-pane contentId="main" [when]="menuDock.isMenuBesidePage()">
        <!-- On devices with a mouse, dragging selects text. -->
        <ion-menu contentId="main" type="reveal" [disabled]="true" [swipeGesture]="!hasPhysicalKeyboard()">
          <ng-container *ngComponentOutlet="sideMenuComponent.value() ?? null" />
        </ion-menu>
        <div id="main">
          <ion-nav [inert]="session.splashScreenState() !== undefined" />
          @if (session.splashScreenState(); as state) {
            <app-splash-screen
              [state]="state"
              (menuRequested)="sideMenu.open()"
              (retryRequested)="session.reloadApp()"
            />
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
    /* Before the user has signed in, there is no menu. */
    ion-menu:not(.menu-enabled) {
      display: none;
    }
  `,
})
export class AppComponent {
  protected readonly sideMenu = inject(MenuController);
  protected readonly menuDock = inject(MenuDock);
  protected readonly session = inject(Session);
  protected readonly hasPhysicalKeyboard = hasPhysicalKeyboard;
  private readonly account = inject(Account);
  private readonly menu = inject(Menu);
  private readonly isSignedIn = computed(
    () => this.account.loggedUser() !== undefined || this.menu.leftMenu().length > 0,
  );
  protected readonly sideMenuComponent = resource({
    params: () => (this.isSignedIn() && this.session.splashScreenState() !== 'starting') || undefined,
    loader: async () => {
      // Loads the menu's code only when the browser is idle, so that the first page appears sooner.
      await new Promise((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve));
      return (await importModuleWithRetry(() => import('./side-menu'))).SideMenu;
    },
  });

  constructor() {
    inject(CurrentPod).watchOpenPages();
    effect(() => {
      if (this.session.splashScreenState() !== 'starting') enableIonicAnimations();
    });
    afterNextRender(() => this.session.startApp());
  }
}
