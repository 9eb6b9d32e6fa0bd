import { ApplicationRef, inject, injectAsync, Service, signal } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import {
  debounceTime,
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
import { MissingCode } from '../navigation/missing-code';
import { Navigation } from '../navigation/navigation';
import { Pods } from '../navigation/pods';
import { Device } from '../platform/device';
import { Network } from '../platform/network';
import { Sounds } from '../platform/sounds';
import type { LoggedUserMobileTO, MenuGroupTO } from '../records/records';
import { AppEvents, STALE_READS_MS } from '../services/app-events';
import { AtWork } from '../services/at-work';
import { AuthService, type AuthState } from '../services/auth';
import { fetchCode } from '../services/fetch-code';
import { LanguageService } from '../services/language';
import { Menu } from '../services/menu';
import { Messages } from '../services/messages';
import { Notifications } from '../services/notifications';
import { Overlays } from '../services/overlays';
import { Tenant } from '../services/tenant';
import { settings } from '../settings/settings';
import { AddressBar } from './address-bar';
import { UpdatePrompt } from './update-prompt';
import { UserData } from './user-data';

const CONNECTION_ERROR = 'Erro de conexão. Cheque sua rede';
/** The pause between two attempts to reach the app's web server. */
const NETWORK_CHECK = 5_000;

/** Work that the first page doesn't need waits for this time, so that the page can load its first rows. */
const HURRY = 400;

/** Detects a failed `import()` by its message, because browsers have no error type for it. */
const isMissingCode = (reason: unknown) =>
  reason instanceof TypeError && /module/i.test(reason.message) && /import|load/i.test(reason.message);

const isUntouched = () =>
  !document.querySelector('ion-modal') &&
  [...document.querySelectorAll('input')].every(({ value }) => value === '');

/**
 * Starts the app and follows the state of the session, which `AuthService` publishes:
 * - Without a session, the login page opens. If the server did not respond, an error page opens instead.
 * - With a session, the stored data and the menu are loaded, and the first pod opens. Everything else follows later.
 * - When the user signs out, or somebody signs in or out in another window, the whole app is reloaded. This way no data
 *   of the former user can remain in memory.
 * - When the server ends the session, the current page stays visible until the user has read a message. Then the user
 *   is signed out.
 *
 * As long as no page is open, `cover` is set and the splash screen is displayed.
 */
@Service()
export class Session {
  private readonly app = inject(ApplicationRef);
  private readonly auth = inject(AuthService);
  private readonly data = inject(UserData);
  private readonly device = inject(Device);
  private readonly events = inject(AppEvents);
  private readonly language = inject(LanguageService);
  private readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly notifications = inject(Notifications);
  private readonly tenant = inject(Tenant);
  private readonly missingCode = inject(MissingCode);
  private readonly network = inject(Network);
  private readonly overlays = inject(Overlays);
  private readonly navigation = inject(Navigation);
  private readonly addressBar = inject(AddressBar);
  private readonly pods = inject(Pods);
  private readonly sideMenu = inject(MenuController);
  private readonly sounds = inject(Sounds);
  private readonly updatePrompt = inject(UpdatePrompt);
  private readonly work = inject(AtWork);

  /** The state of the splash screen. "empty" means that the user's menu has no pod that the app can open. */
  readonly cover = signal<'starting' | 'offline' | 'empty' | undefined>('starting');

  private readonly focusKeeper = injectAsync(() =>
    fetchCode(() => import('./keyboard/focus-keeper')).then((code) => code.FocusKeeper),
  );
  private readonly live = injectAsync(() => fetchCode(() => import('./live')).then((code) => code.Live));
  private readonly signOut = injectAsync(() =>
    fetchCode(() => import('./sign-out')).then((code) => code.SignOut),
  );

  start(): void {
    this.addressBar.watch();
    void this.device.showApp().catch(console.error);
    void this.language.getDeviceLocale();
    this.events.on('changeLocale').subscribe(({ value }) => this.language.setPreferredLocale(value));
    this.events.on('updateLoggedUser').subscribe(() => void this.goLive(this.data.loadUser()));
    // The displayed counters are already correct, but the server may still return the old numbers for a moment.
    const countersLowered = this.events.on('updateNotificationCount').pipe(debounceTime(STALE_READS_MS));
    merge(countersLowered, this.events.on('doRefresh')).subscribe(() => {
      this.data.renewPods();
      this.notifications.refreshNotificationsCount();
    });
    this.network.changes.subscribe(({ connected, type }) => {
      if (connected) void this.messages.presentToast(`${type} connected`, 'success');
      else void this.messages.presentToast(CONNECTION_ERROR, 'danger');
      this.events.publish('hasInternetConnection', connected);
    });
    this.auth.authUser
      .pipe(takeWhile(({ value }) => value === undefined, true))
      .subscribe((state) => void this.follow(state).catch(console.error));
    void this.auth.checkLogin();
    if (this.auth.getToken()) this.data.askForConfiguration();
    fromEvent<PromiseRejectionEvent>(window, 'unhandledrejection')
      .pipe(filter(({ reason }) => isMissingCode(reason)))
      .subscribe(() => void this.missingCode.explain());
  }

  /**
   * Called when the server has rejected a request. If the session has ended, the user is informed and then signed out.
   */
  private async sayGoodbye(): Promise<void> {
    this.messages.isSessionOver = this.auth.hasExpired();
    if (!(await this.messages.isSessionOver)) return;
    const message = 'Entre de novo para continuar.';
    await this.messages.presentSimpleAlert('Sua sessão terminou', message);
    await (await this.signOut()).logout();
  }

  /** Reloads the app if the user doesn't want to wait any longer, so that all requests are sent again. */
  async retry(): Promise<void> {
    await this.waitForNetwork();
    this.work.abandon();
    location.reload();
  }

  private async follow({ value, valid }: AuthState): Promise<void> {
    this.navigation.forgetTrail();
    if (value !== undefined) return this.signedIn();
    if (valid) void this.messages.presentToast(CONNECTION_ERROR, 'danger');
    await this.show(valid ? 'ConnectionErrorPage' : 'Login');
    // The user has signed in in another window. This window follows, unless something has been typed in it.
    this.auth.changedElsewhere
      .pipe(takeUntil(this.auth.authUser.pipe(skip(1))))
      .subscribe(() => isUntouched() && void this.restart());
  }

  private async signedIn(): Promise<void> {
    this.cover.set('starting');
    // The user signs out, or somebody signs in or out in another window.
    merge(this.auth.authUser.pipe(skip(1)), this.auth.changedElsewhere)
      .pipe(take(1))
      .subscribe(() => void this.restart());
    this.auth.refused.pipe(exhaustMap(() => this.sayGoodbye())).subscribe();
    void this.device.askForStorage().catch(console.error);
    const verifiedUser = await this.data.settleStores();
    if (!(await this.data.loadConfiguration())) return this.show('ConnectionErrorPage');
    void this.sideMenu.enable(true);
    const favorites = this.data.restoreFavoritePods();
    const user = verifiedUser ? Promise.resolve(verifiedUser) : this.data.loadUser();
    await this.loadMenu();
    void fetchCode(() => import('./icons')).then((code) => code.loadPodIcons());
    // The question whether to update the app must not delay the first page.
    const configuration = this.tenant.configuration();
    if (configuration) void this.updatePrompt.updateApp(configuration).catch(console.error);
    await favorites;
    await new Promise((resolve) => setTimeout(resolve, HURRY));
    this.data.loadFavoritePods();
    this.notifications.refreshNotificationsCount();
    // This may open dialogs, which must lie above the first page.
    void (await this.live()).start();
    await this.goLive(user);
  }

  private async goLive(loading: Promise<LoggedUserMobileTO>): Promise<void> {
    const user = await loading.catch(console.error);
    if (user) (await this.live()).follow(user);
  }

  private async restart(): Promise<void> {
    this.cover.set('starting');
    void this.sideMenu.enable(false);
    await this.navigation.closeOverlays();
    await this.waitForNetwork();
    this.work.abandon();
    this.addressBar.restart();
  }

  /** Without a network, a reload would replace the app with the browser's error page. */
  private async waitForNetwork(): Promise<void> {
    while (!(await this.network.reachesApp())) await this.networkCheck();
  }

  private async networkCheck(): Promise<void> {
    this.cover.set('offline');
    await firstValueFrom(merge(this.network.changes, timer(NETWORK_CHECK)));
  }

  private async show(page: 'Login' | 'ConnectionErrorPage'): Promise<void> {
    await this.sideMenu.enable(false);
    if (await this.navigation.setRoot(page)) return this.uncover();
    // The page's code can't be loaded. Without a pause, an app whose files are missing would reload without end.
    await this.networkCheck();
    await this.retry();
  }

  /** Hides the splash screen, then loads code that the first page can do without. */
  private uncover(): void {
    this.cover.set(undefined);
    // Updates the view now, so that the splash screen disappears in the same frame in which the page appears.
    this.app.tick();
    setTimeout(() => void this.overlays.preload().catch(console.error), 300);
    // The splash screen makes the page below it inert, so the page can't have the focus earlier.
    setTimeout(async () => (await this.focusKeeper()).restore(), HURRY);
    setTimeout(() => this.sounds.preload(), 2_000);
  }

  /** Opens the first pod from the stored menu without waiting, then loads the current menu from the server. */
  private async loadMenu(): Promise<void> {
    const storedMenu = await this.menu.getCachedLeftMenu().catch(() => undefined);
    const isOpen = storedMenu !== undefined && (await this.openFirstPod(storedMenu));
    const serverMenuLoaded = firstValueFrom(this.menu.getServerLeftMenu()).then(
      async (menu) => {
        this.menu.storeLeftMenu(menu);
        if (isOpen || (await this.openFirstPod(menu))) return;
        if (this.pods.hasAny(menu)) {
          // The menu has pods that can open, but their code could not be loaded.
          await this.networkCheck();
          return this.retry();
        }
        this.cover.set('empty');
        await this.sideMenu.open();
      },
      async () => {
        if (!isOpen) await this.show('ConnectionErrorPage');
      },
    );
    if (!isOpen) await serverMenuLoaded;
  }

  private async openFirstPod(menu: readonly MenuGroupTO[]): Promise<boolean> {
    const isOpen = await this.pods.openFirst(menu, this.addressBar.start);
    if (!isOpen) return false;
    this.uncover();
    void settings
      .loadPreview?.()
      .then((code) => code.preview(this.navigation))
      .catch(console.error);
    return true;
  }
}
