import { inject, injectAsync, Service, signal } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import {
  exhaustMap,
  filter,
  firstValueFrom,
  fromEvent,
  merge,
  skip,
  take,
  takeUntil,
  takeWhile,
  timer,
} from 'rxjs';
import { Api } from '../services/api';
import { AppEvents } from '../services/app-events';
import { AtWork } from '../services/at-work';
import { AuthService, type AuthState } from '../services/auth';
import { CacheOwner } from '../services/cache-owner';
import { LanguageService } from '../services/language';
import { Account } from '../services/account';
import { Menu } from '../services/menu';
import { Messages } from '../services/messages';
import { Notifications } from '../services/notifications';
import { Organisation } from '../services/organisation';
import { Tenant } from '../services/tenant';
import { Overlays } from '../services/overlays';
import { Device } from '../platform/device';
import { Network } from '../platform/network';
import { Sounds } from '../platform/sounds';
import { settings } from '../settings/settings';
import type { ConfigurationTO, LoggedUserMobileTO, MenuGroupTO } from '../shared/records';
import { AddressBar } from './address-bar';
import { Navigation } from './navigation';
import { Pods } from './pods';
import { UpdatePrompt } from './update-prompt';

const CONNECTION_ERROR = 'Erro de conexão. Cheque sua rede';
/** Between two tries to reach the app's own files. */
const NETWORK_CHECK = 5_000;

/** Browsers tell of a failed `import()` in their own words only. */
const isMissingCode = (reason: unknown) =>
  reason instanceof TypeError && /module/i.test(reason.message) && /import|load/i.test(reason.message);

const isUntouched = () =>
  !document.querySelector('ion-modal') &&
  [...document.querySelectorAll('input')].every(({ value }) => value === '');

/**
 * Starts the app: which screen comes first, and what a signed-in user needs loaded.
 * Each start serves one user; after them the page is loaded anew, so that nothing of theirs can stay behind.
 */
@Service()
export class Session {
  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly cacheOwner = inject(CacheOwner);
  private readonly device = inject(Device);
  private readonly events = inject(AppEvents);
  private readonly language = inject(LanguageService);
  private readonly account = inject(Account);
  private readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly notifications = inject(Notifications);
  private readonly organisation = inject(Organisation);
  private readonly tenant = inject(Tenant);
  private readonly network = inject(Network);
  private readonly overlays = inject(Overlays);
  private readonly navigation = inject(Navigation);
  private readonly addressBar = inject(AddressBar);
  private readonly pods = inject(Pods);
  private readonly sideMenu = inject(MenuController);
  private readonly sounds = inject(Sounds);
  private readonly updatePrompt = inject(UpdatePrompt);
  private readonly work = inject(AtWork);

  /** What stands in place of the screens: nothing is open yet, or the user's menu has nothing to open. */
  readonly cover = signal<'starting' | 'offline' | 'empty' | undefined>('starting');

  /** Asked for ahead, for the first try to start. */
  private configuration?: Promise<ConfigurationTO>;

  private readonly live = injectAsync(() => import('./live').then(({ Live }) => Live));
  private readonly signOut = injectAsync(() => import('./sign-out').then(({ SignOut }) => SignOut));

  start(): void {
    this.addressBar.watch();
    void this.device.showApp().catch(console.error);
    void this.language.getDeviceLocale();
    this.events.on('changeLocale').subscribe(({ value }) => this.language.setPreferredLocale(value));
    this.events.on('updateLoggedUser').subscribe(() => void this.goLive(this.getLoggedUser()));
    this.events.on('updateNotificationCount').subscribe(() => this.notifications.refreshNotificationsCount());
    this.network.changes.subscribe(({ connected, type }) => {
      if (connected) void this.messages.presentToast(`${type} connected`, 'success');
      else void this.messages.presentToast(CONNECTION_ERROR, 'danger');
      this.events.publish('hasInternetConnection', connected);
    });
    this.auth.authUser
      .pipe(takeWhile(({ value }) => value === undefined, true))
      .subscribe((state) => void this.follow(state).catch(console.error));
    void this.auth.checkLogin();
    if (this.auth.getToken()) this.askForConfiguration();
    // What could not be fetched ends like a request that failed.
    fromEvent<PromiseRejectionEvent>(window, 'unhandledrejection')
      .pipe(filter(({ reason }) => isMissingCode(reason)))
      .subscribe(() => void this.messages.presentToast(CONNECTION_ERROR, 'danger').catch(console.error));
  }

  /** Goes out beside the check of the session, and ends with it if that fails. */
  private askForConfiguration(): void {
    const failed = this.auth.authUser.pipe(filter(({ value }) => value === undefined));
    this.configuration = firstValueFrom(this.tenant.getServerConfiguration().pipe(takeUntil(failed)));
    this.configuration.catch(() => undefined);
  }

  /** Leaves what is on the screen there until the user has read why it can't go on. */
  private async sayGoodbye(): Promise<void> {
    const message = 'Entre de novo para continuar.';
    await this.messages.presentSimpleAlert('Sua sessão terminou', message);
    await (await this.signOut()).logout();
  }

  /** The user is tired of waiting: whatever hangs is asked for again. */
  async retry(): Promise<void> {
    await this.waitForNetwork();
    this.work.abandon();
    location.reload();
  }

  private async follow({ value, valid }: AuthState): Promise<void> {
    this.navigation.forgetTrail();
    if (value !== undefined) return this.signedIn();
    this.configuration = undefined;
    if (valid) void this.messages.presentToast(CONNECTION_ERROR, 'danger');
    await this.show(valid ? 'ConnectionErrorPage' : 'Login');
    // Nobody has begun to sign in here, and somebody has in another window.
    this.auth.changedElsewhere
      .pipe(takeUntil(this.auth.authUser.pipe(skip(1))))
      .subscribe(() => isUntouched() && void this.restart());
  }

  private async signedIn(): Promise<void> {
    this.cover.set('starting');
    // Somebody signs out, or in, here or in another window.
    merge(this.auth.authUser.pipe(skip(1)), this.auth.changedElsewhere)
      .pipe(take(1))
      .subscribe(() => void this.restart());
    this.auth.expired.pipe(exhaustMap(() => this.sayGoodbye())).subscribe();
    void this.device.askForStorage().catch(console.error);
    let user: Promise<LoggedUserMobileTO | undefined> | undefined;
    if (this.cacheOwner.inDoubt) {
      user = this.getLoggedUser();
      const known = await user;
      await this.cacheOwner.settle(known?.id);
      // What the stores held of another user is gone now, and this record with it.
      if (known) this.account.storeLoggedUserMobile(known);
    }
    if (!(await this.loadConfiguration())) return this.show('ConnectionErrorPage');
    await this.sideMenu.enable(true);
    user ??= this.getLoggedUser();
    await this.loadMenu();
    void import('./icons').then(({ loadPodIcons }) => loadPodIcons());
    // The first screen comes before the question.
    const configuration = this.tenant.configuration();
    if (configuration) void this.updatePrompt.updateApp(configuration).catch(console.error);
    this.loadFavorites();
    this.notifications.refreshNotificationsCount();
    this.loadOrganisation();
    // Only now, since what it shows stands over the first screen.
    void (await this.live()).start();
    await this.goLive(user);
  }

  private async goLive(loading: Promise<LoggedUserMobileTO | undefined>): Promise<void> {
    const user = await loading;
    if (user) (await this.live()).follow(user);
  }

  private async restart(): Promise<void> {
    this.cover.set('starting');
    void this.sideMenu.enable(false);
    await this.navigation.closeOverlays();
    await this.waitForNetwork();
    this.work.abandon();
    await this.addressBar.restart();
  }

  /** Without a network, the browser would put a page of its own in the app's place. */
  private async waitForNetwork(): Promise<void> {
    while (!(await this.network.reachesApp())) {
      this.cover.set('offline');
      await firstValueFrom(merge(this.network.changes, timer(NETWORK_CHECK)));
    }
  }

  private async show(page: 'Login' | 'ConnectionErrorPage'): Promise<void> {
    await this.sideMenu.enable(false);
    await this.navigation.setRoot(page);
    this.uncover();
  }

  /** Shows the first screen, and only then loads what it can do without. */
  private uncover(): void {
    this.cover.set(undefined);
    setTimeout(() => void this.overlays.preload().catch(console.error), 300);
    setTimeout(() => this.sounds.preload(), 2_000);
  }

  /** The server's configuration; the stored one if the server does not give it. */
  private async loadConfiguration(): Promise<boolean> {
    try {
      const asked = this.configuration ?? firstValueFrom(this.tenant.getServerConfiguration());
      this.configuration = undefined;
      const configuration = await asked;
      this.tenant.storeConfiguration(configuration);
      return true;
    } catch {
      return this.tenant.getCachedConfiguration().then(
        () => true,
        () => false,
      );
    }
  }

  private async getLoggedUser(): Promise<LoggedUserMobileTO | undefined> {
    try {
      const user = await firstValueFrom(this.api.get<LoggedUserMobileTO>('/userdata/loggedUserMobile'));
      if (user.preferredLocale) this.language.setPreferredLocale(user.preferredLocale);
      else void this.language.getDeviceLocale(user.id);
      this.account.storeLoggedUserMobile(user);
      return user;
    } catch (error) {
      console.error(error);
      if (!this.cacheOwner.inDoubt) await this.account.getCachedLoggedUserMobile().catch(() => undefined);
      return undefined;
    }
  }

  /** The stored menu opens the app at once; the server's then takes its place. */
  private async loadMenu(): Promise<void> {
    const stored = await this.menu.getCachedLeftMenu().catch(() => undefined);
    const isOpen = stored !== undefined && (await this.openFirstPod(stored));
    const answer = firstValueFrom(this.menu.getServerLeftMenu()).then(
      async (menu) => {
        this.menu.storeLeftMenu(menu);
        if (isOpen || (await this.openFirstPod(menu))) return;
        this.cover.set('empty');
        await this.sideMenu.open();
      },
      async () => {
        if (!isOpen) await this.show('ConnectionErrorPage');
      },
    );
    if (!isOpen) await answer;
  }

  private async openFirstPod(menu: readonly MenuGroupTO[]): Promise<boolean> {
    const isOpen = await this.pods.openFirst(menu, this.addressBar.start);
    if (!isOpen) return false;
    this.uncover();
    void settings
      .loadPreview?.()
      .then(({ preview }) => preview(this.navigation))
      .catch(console.error);
    return true;
  }

  private loadFavorites(): void {
    const restore = () => this.menu.getCachedFavoritePods().catch(() => undefined);
    void restore().then(() =>
      this.menu.getFavoritePods().subscribe({
        next: (pods) => this.menu.storeFavoritePods(pods),
        error: () => void restore(),
      }),
    );
  }

  /** The lists that the pickers of other screens offer. */
  private loadOrganisation(): void {
    this.organisation
      .getCompanies()
      .subscribe({ next: this.organisation.storeCompanies, error: console.error });
    this.organisation.getTeams().subscribe({ next: this.organisation.storeTeams, error: console.error });
    this.organisation
      .getJobTitles()
      .subscribe({ next: this.organisation.storeJobTitles, error: console.error });
  }
}
