import { afterNextRender, Component, computed, ElementRef, inject, viewChild } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import { IonNav } from '@ionic/angular/ion-nav';
import { Account } from '../services/account';
import { Menu } from '../services/menu';
import { ui } from '../shared/ui';
import { Cover } from './cover';
import { Navigation } from './navigation';
import { Session } from './session';
import { SideMenu } from './side-menu';

@Component({
  selector: 'app-root',
  imports: [ui, IonNav, Cover, SideMenu],
  template: `
    <ion-app>
      <ion-menu contentId="main" type="reveal" [disabled]="true">
        @if (isSignedIn() && session.cover() !== 'starting') {
          <!-- Nobody sees it yet, and the first screen is in a hurry. -->
          @defer (on idle(1000)) {
            <app-side-menu />
          }
        }
      </ion-menu>
      <div id="main">
        <ion-nav [inert]="session.cover() !== undefined" />
        @if (session.cover(); as state) {
          <app-cover [state]="state" (menu)="sideMenu.open()" (retry)="session.retry()" />
        }
      </div>
    </ion-app>
  `,
  styles: '#main { flex: 1; position: relative; overflow: hidden }',
})
export class AppComponent {
  protected readonly sideMenu = inject(MenuController);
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
    afterNextRender(() => {
      navigation.attach(this.nav().nativeElement);
      this.session.start();
    });
  }
}
