import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  resource,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { notifications, search } from 'ionicons/icons';
import { CurrentPod } from '../navigation/current-pod';
import { MenuDock } from '../navigation/menu-dock';
import { Navigation } from '../navigation/navigation';
import { Pods } from '../navigation/pods';
import { Device } from '../platform/device';
import type { LoggedUserMobileTO, PodTO } from '../records/records';
import { Account } from '../services/account';
import { ActiveWork } from '../services/active-work';
import { Menu } from '../services/menu';
import { Notifications } from '../services/notifications';
import { Messages } from '../services/overlays/messages';
import { Tenant } from '../services/tenant';
import { LocalNumberPipe } from '../shared/local-number';
import { Avatar } from '../shared/people/avatar';
import { JobTitlePipe, PersonNamePipe } from '../shared/people/name-pipes';
import { ui } from '../shared/ui';
import { NotificationCentre } from './notification-centre';
import { SignOut } from './sign-out';

addIcons({ notifications, search });

/**
 * The side menu with the user's profile, search, notifications, all sections of the app with their counters, and
 * sign-out.
 */
@Component({
  selector: 'app-side-menu',
  imports: [ui, Avatar, JobTitlePipe, LocalNumberPipe, PersonNamePipe, TranslatePipe],
  templateUrl: './side-menu.html',
  styleUrl: './side-menu.scss',
  host: {
    '[class]': 'colorClass()',
    // In small windows, Escape closes the menu. In wide windows the menu is displayed beside the page, and Escape does
    // not close it.
    '(keydown.escape)': 'menuDock.isMenuBesidePage() && $event.stopPropagation()',
  },
})
export class SideMenu {
  protected readonly account = inject(Account);
  protected readonly menuDock = inject(MenuDock);
  protected readonly menu = inject(Menu);
  protected readonly notifications = inject(Notifications);
  protected readonly tenant = inject(Tenant);
  protected readonly currentPod = inject(CurrentPod);
  private readonly device = inject(Device);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly pods = inject(Pods);
  private readonly signOut = inject(SignOut);
  private readonly notificationCentre = inject(NotificationCentre);
  private readonly work = inject(ActiveWork);

  private readonly content = viewChild.required(IonContent);
  protected readonly colorClass = computed(() => this.tenant.configuration()?.mobileSwatch ?? '');
  protected readonly version = resource({ loader: () => this.device.getAppVersion() });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Compares a text instead of the menu entry's object, because the object is replaced whenever the unread counter
    // changes.
    const openPodKey = computed(() => {
      const pod = this.menu.pods().find((pod) => this.currentPod.isCurrentMenuEntry(pod));
      return pod && [pod.podTypeForMobile, pod.wikiId].join(' ');
    });
    const scrollToOpenPod = () => host.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
    afterRenderEffect(() => {
      // While the app starts, Ionic may not have created the scrolling element yet.
      if (openPodKey()) void this.content().getScrollElement().then(scrollToOpenPod);
    });
  }

  protected async openPage(menuEntry: PodTO): Promise<void> {
    const menuClosed = this.navigation.closeSideMenu();
    // Safari opens a new window only during the tap, not after the menu's animation.
    if (menuEntry.podTypeForMobile !== 'CustomLink') await menuClosed;
    await this.pods.openPage(menuEntry);
  }

  protected async openMyProfile(selectedUser: LoggedUserMobileTO): Promise<void> {
    await this.navigation.closeSideMenu();
    await this.navigation.pushAboveTabs('DirectoryDetail', { selectedUser });
  }

  protected presentSearchModal(): void {
    void this.navigation.openModal('SearchPage');
  }

  protected presentNotificationsModal(): void {
    void this.notificationCentre.presentNotificationsModal();
  }

  protected async logout(): Promise<void> {
    const isSure =
      !this.work.isRunning ||
      (await this.messages.presentQuestion(
        'Ainda há algo sendo enviado',
        'Se você sair agora, o envio para.',
        'Sair',
        'Continuar',
      ));
    if (isSure) await this.signOut.logout();
  }
}
