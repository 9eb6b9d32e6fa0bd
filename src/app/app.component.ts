import { NgComponentOutlet } from '@angular/common';
import { afterNextRender, Component, computed, effect, inject, resource } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { IonSplitPane } from '@ionic/angular/ion-split-pane';
import { MenuController } from '@ionic/angular/menu-controller';
import { MenuDock } from '../navigation/menu-dock';
import { Whereabouts } from '../navigation/whereabouts';
import { Account } from '../services/account';
import { fetchCode } from '../services/fetch-code';
import { Menu } from '../services/menu';
import { ui } from '../shared/ui';
import { Cover } from './cover';
import { keepFrames } from './framework';
import { Session } from './session';

@Component({
  selector: 'app-root',
  imports: [ui, IonNav, IonSplitPane, Cover, NgComponentOutlet],
  template: `
    <ion-app>
      <ion-split-pane contentId="main" [when]="dock.isOpen()">
        <ion-menu contentId="main" type="reveal" [disabled]="true">
          <ng-container *ngComponentOutlet="menuView.value() ?? null" />
        </ion-menu>
        <div id="main">
          <ion-nav [inert]="session.cover() !== undefined" />
          @if (session.cover(); as state) {
            <app-splash-screen
              [state]="state"
              (menuRequested)="sideMenu.open()"
              (retryRequested)="session.retry()"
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
    /* Without a session there is no menu. */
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
  private readonly isSignedIn = computed(
    () => this.account.loggedUser() !== undefined || this.menu.leftMenu().length > 0,
  );
  protected readonly menuView = resource({
    params: () => (this.isSignedIn() && this.session.cover() !== 'starting') || undefined,
    loader: async () => {
      // The menu's code waits until the browser is idle, so that it doesn't delay the first page.
      await new Promise((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve));
      return (await fetchCode(() => import('./side-menu'))).SideMenu;
    },
  });

  constructor() {
    inject(Whereabouts).watch();
    effect(() => {
      if (this.session.cover() !== 'starting') keepFrames();
    });
    afterNextRender(() => this.session.start());
  }
}
