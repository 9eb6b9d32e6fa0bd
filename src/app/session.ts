import { ApplicationRef, inject, injectAsync, Service, signal } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import {
  concatMap,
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
import { MissingCodeMessage } from '../navigation/missing-code-message';
import { Navigation } from '../navigation/navigation';
import { Pods } from '../navigation/pods';
import { Device } from '../platform/device';
import { Network } from '../platform/network';
import { Sounds } from '../platform/sounds';
import type { LoggedUserMobileTO, MenuGroupTO } from '../records/records';
import { ActiveWork } from '../services/active-work';
import { AppEvents, STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../services/app-events';
import { importModuleWithRetry } from '../services/import-with-retry';
import { LanguageService } from '../services/language';
import { Menu } from '../services/menu';
import { Notifications } from '../services/notifications';
import { Messages } from '../services/overlays/messages';
import { Overlays } from '../services/overlays/overlays';
import { areInputFieldsEmpty, AuthService, type AuthState } from '../services/server/auth';
import { Tenant } from '../services/tenant';
import { settings } from '../settings/settings';
import { BrowserHistory } from './browser-history';
import { UpdatePrompt } from './update-prompt';
import { UserData } from './user-data';

const CONNECTION_ERROR_TEXT = 'Erro de conexão. Cheque sua rede';
/** The pause between two attempts to reach the app's web server. */
const NETWORK_CHECK_INTERVAL_MS = 5_000;

/** Delays work that the first page doesn't need, so that the page's first rows load sooner. */
const DELAY_AFTER_OPENING_FIRST_PAGE_MS = 400;

/** Detects a failed `import()` by its message, because browsers have no error type for it. */
const isAppCodeLoadingError = (reason: unknown) =>
  reason instanceof TypeError && /module/i.test(reason.message) && /import|load/i.test(reason.message);

/**
 * Starts the app and follows the state of the session, which `AuthService` publishes:
 * - Without a session, the login page opens. If the server did not respond, an error page opens instead.
 * - With a session, the stored data and the menu are loaded, and the first page opens. Background tasks start later.
 * - When the user signs out, or signs in or out in another window, the whole app is reloaded. So no data of the former
 *   user remains in memory.
 * - When the server ends the session, the user sees a message and is then signed out.
 *
 * As long as no page is open, `splashScreenState` is set and the splash screen is displayed.
 */
@Service()
export class Session {
  private readonly app = inject(ApplicationRef);
  private readonly auth = inject(AuthService);
  private readonly userData = inject(UserData);
  private readonly device = inject(Device);
  private readonly events = inject(AppEvents);
  private readonly language = inject(LanguageService);
  private readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly notifications = inject(Notifications);
  private readonly tenant = inject(Tenant);
  private readonly missingCodeMessage = inject(MissingCodeMessage);
  private readonly network = inject(Network);
  private readonly overlays = inject(Overlays);
  private readonly navigation = inject(Navigation);
  private readonly browserHistory = inject(BrowserHistory);
  private readonly pods = inject(Pods);
  private readonly sideMenu = inject(MenuController);
  private readonly sounds = inject(Sounds);
  private readonly updatePrompt = inject(UpdatePrompt);
  private readonly work = inject(ActiveWork);

  /** The state of the splash screen. "empty" means that the user's menu has no entry that the app can open. */
  readonly splashScreenState = signal<'starting' | 'offline' | 'empty' | undefined>('starting');

  private readonly focusKeeper = injectAsync(() =>
    importModuleWithRetry(() => import('./keyboard/focus-keeper')).then((code) => code.FocusKeeper),
  );
  private readonly backgroundTasks = injectAsync(() =>
    importModuleWithRetry(() => import('./background-tasks')).then((code) => code.BackgroundTasks),
  );
  private readonly signOut = injectAsync(() => import('./sign-out').then((code) => code.SignOut));

  startApp(): void {
    this.browserHistory.keepHistoryInSyncWithPages();
    void this.device.hideSplashScreen().catch(console.error);
    void this.language.getDeviceLocale();
    this.events.on('changeLocale').subscribe(({ value }) => this.language.setPreferredLocale(value));
    // The user and the counters are loaded after a delay, because the server may still return the old data.
    this.events
      .on('updateLoggedUser')
      .pipe(debounceTime(STALE_DATA_PERIOD_AFTER_CHANGE_MS))
      .subscribe(() => void this.startBackgroundTasksOnceUserIsLoaded(this.userData.loadChangedUser()));
    const countersOutdated = this.events
      .on('updateNotificationCount')
      .pipe(debounceTime(STALE_DATA_PERIOD_AFTER_CHANGE_MS));
    merge(countersOutdated, this.events.on('doRefresh')).subscribe(() => {
      this.userData.refreshMenuEntries();
      this.notifications.refreshNotificationsCount();
    });
    this.network.onlineStatusChanged.subscribe(({ connected, type }) => {
      if (connected) void this.messages.presentToast(`${type} connected`, 'success');
      else void this.messages.presentToast(CONNECTION_ERROR_TEXT, 'danger');
      this.events.publish('hasInternetConnection', connected);
    });
    // The server may confirm the session while the login page is still opening. The first page opens only afterwards.
    this.auth.authUser
      .pipe(
        takeWhile(({ value }) => value === undefined, true),
        concatMap((state) => this.openFirstPageOrLoginPage(state).catch(console.error)),
      )
      .subscribe();
    void this.auth.checkLogin();
    if (this.auth.getToken()) this.userData.preloadCompanyConfiguration();
    fromEvent<PromiseRejectionEvent>(window, 'unhandledrejection')
      .pipe(filter(({ reason }) => isAppCodeLoadingError(reason)))
      .subscribe(() => void this.missingCodeMessage.offerUpdateOrShowError());
  }

  /**
   * Called when the server rejects a request because of its token. If the session has ended, shows a message and signs
   * the user out.
   */
  private async announceExpiredSessionAndSignOut(): Promise<void> {
    this.messages.hasSessionExpired = this.auth.hasSessionExpired();
    if (!(await this.messages.hasSessionExpired)) return;
    const message = 'Entre de novo para continuar.';
    await this.messages.presentSimpleAlert('Sua sessão terminou', message);
    // After a release, the server may no longer have this code. Ending the session on the device is then enough.
    const signOut = await this.signOut().catch(() => this.auth);
    await signOut.logout();
  }

  /** Reloads the app as soon as there is a network. */
  async reloadApp(): Promise<void> {
    await this.waitForNetwork();
    this.work.allowClosingPageWithoutConfirmation();
    location.reload();
  }

  private async openFirstPageOrLoginPage({ value, valid }: AuthState): Promise<void> {
    this.navigation.clearRootPagesInBackStack();
    if (value !== undefined) return this.startAppForSignedInUser();
    if (valid) void this.messages.presentToast(CONNECTION_ERROR_TEXT, 'danger');
    await this.openPageWithoutMenu(valid ? 'ConnectionErrorPage' : 'Login');
    // If the user signs in in another window, this window is reloaded, too, unless the user has typed something in it.
    this.auth.sessionChangedInOtherWindow
      .pipe(takeUntil(this.auth.authUser.pipe(skip(1))))
      .subscribe(() => areInputFieldsEmpty() && void this.reloadAppAfterSessionChange());
  }

  private async startAppForSignedInUser(): Promise<void> {
    this.splashScreenState.set('starting');
    this.missingCodeMessage.isAppStarting = true;
    // Reloads the app when the user signs out, or signs in or out in another window.
    merge(this.auth.authUser.pipe(skip(1)), this.auth.sessionChangedInOtherWindow)
      .pipe(take(1))
      .subscribe(() => void this.reloadAppAfterSessionChange());
    this.auth.sessionTokenRejected
      .pipe(exhaustMap(() => this.announceExpiredSessionAndSignOut()))
      .subscribe();
    void this.device.requestStoragePermission().catch(console.error);
    const verifiedUser = await this.userData.loadUserAndDeleteDataOfOthers();
    if (!(await this.userData.loadCompanyConfiguration()))
      return this.openPageWithoutMenu('ConnectionErrorPage');
    void this.sideMenu.enable(true);
    const favorites = this.userData.restoreFavoriteMenuEntries();
    const user = verifiedUser ? Promise.resolve(verifiedUser) : this.userData.loadUser();
    await this.openFirstPageAndLoadMenu();
    void importModuleWithRetry(() => import('./pod-icons')).then((code) => code.loadMenuIconFont());
    // Not awaited, because the question about an update of the app must not delay the first page.
    const configuration = this.tenant.configuration();
    if (configuration) void this.updatePrompt.updateApp(configuration).catch(console.error);
    await favorites;
    await new Promise((resolve) => setTimeout(resolve, DELAY_AFTER_OPENING_FIRST_PAGE_MS));
    this.userData.loadFavoriteMenuEntries();
    this.notifications.refreshNotificationsCount();
    // Background tasks may open a dialog, so they start after the first page has opened.
    void (await this.backgroundTasks()).start();
    await this.startBackgroundTasksOnceUserIsLoaded(user);
  }

  private async startBackgroundTasksOnceUserIsLoaded(
    loadingUser: Promise<LoggedUserMobileTO>,
  ): Promise<void> {
    const user = await loadingUser.catch(console.error);
    if (user) (await this.backgroundTasks()).startTasksForUser(user);
  }

  private async reloadAppAfterSessionChange(): Promise<void> {
    this.splashScreenState.set('starting');
    void this.sideMenu.enable(false);
    await this.navigation.closeOverlaysAbove();
    await this.waitForNetwork();
    this.work.allowClosingPageWithoutConfirmation();
    this.browserHistory.restartApp();
  }

  /** Without a network, a reload would replace the app with the browser's error page. */
  private async waitForNetwork(): Promise<void> {
    while (!(await this.network.canReloadPage())) await this.waitUntilNextNetworkCheck();
  }

  private async waitUntilNextNetworkCheck(): Promise<void> {
    this.splashScreenState.set('offline');
    await firstValueFrom(merge(this.network.onlineStatusChanged, timer(NETWORK_CHECK_INTERVAL_MS)));
  }

  private async openPageWithoutMenu(page: 'Login' | 'ConnectionErrorPage'): Promise<void> {
    await this.sideMenu.enable(false);
    if (await this.navigation.setRoot(page)) return this.hideSplashScreen();
    await this.reloadAppWithMissingCode();
  }

  /** Reloads the app after the code of the first page could not be loaded. */
  private async reloadAppWithMissingCode(): Promise<void> {
    // The pause prevents constant reloads if a file is missing.
    if (!(await this.network.hasServerNewerAppVersion())) await this.waitUntilNextNetworkCheck();
    await this.reloadApp();
  }

  /** Hides the splash screen, then loads code that the first page can do without. */
  private hideSplashScreen(): void {
    this.splashScreenState.set(undefined);
    this.missingCodeMessage.isAppStarting = false;
    // Updates the view now, so that the splash screen disappears in the same frame in which the page appears.
    this.app.tick();
    setTimeout(() => void this.overlays.preloadOverlayCode().catch(console.error), 300);
    // The page can't get the focus earlier, because the splash screen makes it inert.
    setTimeout(async () => (await this.focusKeeper()).restoreLostFocus(), DELAY_AFTER_OPENING_FIRST_PAGE_MS);
    setTimeout(() => this.sounds.preloadSounds(), 2_000);
  }

  /** Opens the first page with the menu that is stored on the device, then loads the current menu from the server. */
  private async openFirstPageAndLoadMenu(): Promise<void> {
    const storedMenu = await this.menu.getCachedLeftMenu().catch(() => undefined);
    const isOpen = storedMenu !== undefined && (await this.openFirstPageOfMenu(storedMenu));
    const serverMenuLoaded = firstValueFrom(this.menu.getServerLeftMenu()).then(
      async (menu) => {
        this.menu.storeLeftMenu(menu);
        if (isOpen || (await this.openFirstPageOfMenu(menu))) return;
        // The app has pages for this menu, but their code could not be loaded.
        if (this.pods.hasPodToOpen(menu)) return this.reloadAppWithMissingCode();
        this.splashScreenState.set('empty');
        await this.sideMenu.open();
      },
      async () => {
        if (!isOpen) await this.openPageWithoutMenu('ConnectionErrorPage');
      },
    );
    if (!isOpen) await serverMenuLoaded;
  }

  private async openFirstPageOfMenu(menu: readonly MenuGroupTO[]): Promise<boolean> {
    const isOpen = await this.pods.openFirstMenuEntryWithPage(menu, this.browserHistory.podsBeforeReload);
    if (!isOpen) return false;
    this.hideSplashScreen();
    void settings
      .loadPreview?.()
      .then(async (code) => {
        // Opens the page no earlier than a user could: when the code for the keyboard has loaded.
        await this.focusKeeper();
        await code.openPageNamedInAddress(this.navigation);
      })
      .catch(console.error);
    return true;
  }
}
