import { inject, injectAsync, Service, signal } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import { exhaustMap, filter, firstValueFrom, type Observable, Subject, takeUntil } from 'rxjs';
import { Api } from '../services/api';
import { AppEvents } from '../services/app-events';
import { AuthService, type AuthState } from '../services/auth';
import { CacheOwner } from '../services/cache-owner';
import { LanguageService } from '../services/language';
import { MenuServiceProvider } from '../services/menu';
import { Overlays } from '../services/overlays';
import { UtilServiceProvider } from '../services/util';
import { Device } from '../platform/device';
import { Network } from '../platform/network';
import { Sounds } from '../platform/sounds';
import type { LoggedUserMobileTO, MenuGroupTO } from '../shared/records';
import { AddressBar } from './address-bar';
import type { Live } from './live';
import { Navigation } from './navigation';
import { Pods } from './pods';
import { UpdatePrompt } from './update-prompt';

const CONNECTION_ERROR = 'Erro de conexão. Cheque sua rede';

/** Starts the app and follows the session: which screen comes first, and what a signed-in user needs loaded. */
@Service()
export class Session {
  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly cacheOwner = inject(CacheOwner);
  private readonly device = inject(Device);
  private readonly events = inject(AppEvents);
  private readonly language = inject(LanguageService);
  private readonly menu = inject(MenuServiceProvider);
  private readonly network = inject(Network);
  private readonly overlays = inject(Overlays);
  private readonly navigation = inject(Navigation);
  private readonly addressBar = inject(AddressBar);
  private readonly pods = inject(Pods);
  private readonly sideMenu = inject(MenuController);
  private readonly sounds = inject(Sounds);
  private readonly updatePrompt = inject(UpdatePrompt);
  private readonly util = inject(UtilServiceProvider);

  /** What stands in place of the screens: nothing is open yet, or the user's menu has nothing to open. */
  readonly cover = signal<'starting' | 'empty' | undefined>('starting');
  private state?: AuthState;
  /** Another session state has come. */
  private readonly overtaken = new Subject<void>();

  private readonly loadLive = injectAsync(() => import('./live').then(({ Live }) => Live));
  private live?: Live;

  start(): void {
    this.addressBar.watch();
    void this.device.showApp().catch(console.error);
    void this.language.getDeviceLocale();
    this.events.on('changeLocale').subscribe(({ value }) => this.language.setPreferredLocale(value));
    this.events.on('updateLoggedUser').subscribe(() => void this.updateLoggedUser());
    this.events.on('updateNotificationCount').subscribe(() => this.menu.refreshNotificationsCount());
    this.network.changes.subscribe(({ connected, type }) => {
      if (connected) void this.util.presentToast(`${type} connected`, 'success');
      else void this.util.presentToast(this.util.translate(CONNECTION_ERROR), 'danger');
      this.events.publish('hasInternetConnection', connected);
    });
    this.auth.authUser.subscribe((state) => void this.follow(state).catch(console.error));
    this.auth.expired
      .pipe(
        filter(() => this.state?.value !== undefined),
        exhaustMap(() => this.sayGoodbye()),
      )
      .subscribe();
    void this.auth.checkLogin();
    if (this.auth.getToken() && !this.cacheOwner.inDoubt) void this.fetchFirstPod();
  }

  /** While the server checks the session, the first screen's code is already on its way. */
  private async fetchFirstPod(): Promise<void> {
    const menu = await this.menu.getCachedLeftMenu().catch(() => []);
    await this.pods.fetchFirst(menu, this.addressBar.start).catch(console.error);
  }

  /** Leaves what is on the screen there until the user has read why it can't go on. */
  private async sayGoodbye(): Promise<void> {
    const message = this.util.translate('Entre de novo para continuar.');
    await this.util.presentSimpleAlert(this.util.translate('Sua sessão terminou'), message);
    await this.auth.logout();
  }

  /** The user is tired of waiting: whatever hangs is asked for again. */
  retry(): void {
    void this.auth.checkLogin();
  }

  private async follow(state: AuthState): Promise<void> {
    this.state = state;
    this.overtaken.next();
    this.navigation.forgetTrail();
    if (state.value !== undefined) return this.signedIn(state);
    this.menu.forgetUser();
    void this.live?.stop();
    if (state.valid) {
      void this.util.presentToast(this.util.translate(CONNECTION_ERROR), 'danger');
      await this.show('ConnectionErrorPage');
    } else {
      void this.language.getDeviceLocale();
      await this.show('Login');
    }
  }

  private async signedIn(state: AuthState): Promise<void> {
    this.cover.set('starting');
    void this.device.askForStorage().catch(console.error);
    let user: Promise<LoggedUserMobileTO | undefined> | undefined;
    if (this.cacheOwner.inDoubt) {
      user = this.getLoggedUser();
      const known = await user;
      if (state !== this.state) return;
      await this.cacheOwner.settle(known?.id);
      // What the stores held of another user is gone now, and this record with it.
      if (known) this.menu.storeLoggedUserMobile(known);
    }
    const isConfigured = await this.loadConfiguration();
    // The user may have signed out while the server was thinking.
    if (state !== this.state) return;
    if (!isConfigured) return this.show('ConnectionErrorPage');
    await this.sideMenu.enable(true);
    user ??= this.getLoggedUser();
    await this.loadMenu(state);
    void import('./icons').then(({ loadPodIcons }) => loadPodIcons());
    if (state !== this.state) return;
    // The first screen comes before the question.
    const configuration = this.menu.configuration();
    if (configuration) void this.updatePrompt.updateApp(configuration).catch(console.error);
    this.loadFavorites();
    this.menu.refreshNotificationsCount();
    this.loadOrganisation();
    await this.goLive(state, user);
  }

  /** Begins only now, since what it shows stands over the first screen. */
  private async goLive(state: AuthState, user: Promise<LoggedUserMobileTO | undefined>): Promise<void> {
    const live = await this.loadLive();
    if (state !== this.state) return;
    this.live = live;
    void live.start();
    const loggedUser = await user;
    if (loggedUser && state === this.state) live.follow(loggedUser);
  }

  private async updateLoggedUser(): Promise<void> {
    const user = await this.getLoggedUser();
    if (user) this.live?.follow(user);
  }

  private async show(page: 'Login' | 'ConnectionErrorPage'): Promise<void> {
    await this.sideMenu.enable(false);
    await this.navigation.setRoot(page);
    this.uncover();
  }

  /** Lets go of a request that a new session state repeats: a browser holds the new one back until the old one ends. */
  private ask<Answer>(request: Observable<Answer>): Promise<Answer> {
    return firstValueFrom(request.pipe(takeUntil(this.overtaken)));
  }

  /** Shows the first screen, and only then loads what it can do without. */
  private uncover(): void {
    this.cover.set(undefined);
    setTimeout(() => {
      this.overlays.preload();
      this.sounds.preload();
    }, 2_000);
  }

  /** The server's configuration; the stored one if the server does not give it. */
  private async loadConfiguration(): Promise<boolean> {
    try {
      const configuration = await this.ask(this.menu.getServerConfiguration());
      this.menu.storeConfiguration(configuration);
      return true;
    } catch {
      return this.menu.getCachedConfiguration().then(
        () => true,
        () => false,
      );
    }
  }

  private async getLoggedUser(): Promise<LoggedUserMobileTO | undefined> {
    try {
      const user = await this.ask(this.api.get<LoggedUserMobileTO>('/userdata/loggedUserMobile'));
      if (user.preferredLocale) this.language.setPreferredLocale(user.preferredLocale);
      else void this.language.getDeviceLocale(user.id);
      this.menu.storeLoggedUserMobile(user);
      return user;
    } catch (error) {
      console.error(error);
      if (!this.cacheOwner.inDoubt) await this.menu.getCachedLoggedUserMobile().catch(() => undefined);
      return undefined;
    }
  }

  /** The stored menu opens the app at once; the server's then takes its place. */
  private async loadMenu(state: AuthState): Promise<void> {
    const stored = await this.menu.getCachedLeftMenu().catch(() => undefined);
    const isOpen = stored !== undefined && (await this.openFirstPod(stored));
    const answer = this.ask(this.menu.getServerLeftMenu()).then(
      async (menu) => {
        if (state !== this.state) return;
        this.menu.storeLeftMenu(menu);
        if (isOpen || (await this.openFirstPod(menu))) return;
        this.cover.set('empty');
        await this.sideMenu.open();
      },
      async () => {
        if (!isOpen && state === this.state) await this.show('ConnectionErrorPage');
      },
    );
    if (!isOpen) await answer;
  }

  private async openFirstPod(menu: readonly MenuGroupTO[]): Promise<boolean> {
    const isOpen = await this.pods.openFirst(menu, this.addressBar.takeStart());
    if (isOpen) this.uncover();
    return isOpen;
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
    this.util.getCompanies().subscribe({ next: this.util.storeCompanies, error: console.error });
    this.util.getTeams().subscribe({ next: this.util.storeTeams, error: console.error });
    this.util.getJobTitles().subscribe({ next: this.util.storeJobTitles, error: console.error });
  }
}
