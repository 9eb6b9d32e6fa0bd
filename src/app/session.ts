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
/** Between two tries to reach the app's own files. */
const NETWORK_CHECK = 5_000;

/** How long the first screen has the device to itself, for its first rows. */
const HURRY = 400;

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

  /** What stands in place of the screens: nothing is open yet, or the user's menu has nothing to open. */
  readonly cover = signal<'starting' | 'offline' | 'empty' | undefined>('starting');

  private readonly focusKeeper = injectAsync(() =>
    fetchCode(() => import('./keyboard/focus-keeper')).then(({ FocusKeeper }) => FocusKeeper),
  );
  private readonly live = injectAsync(() => fetchCode(() => import('./live')).then(({ Live }) => Live));
  private readonly signOut = injectAsync(() =>
    fetchCode(() => import('./sign-out')).then(({ SignOut }) => SignOut),
  );

  start(): void {
    this.addressBar.watch();
    void this.device.showApp().catch(console.error);
    void this.language.getDeviceLocale();
    this.events.on('changeLocale').subscribe(({ value }) => this.language.setPreferredLocale(value));
    this.events.on('updateLoggedUser').subscribe(() => void this.goLive(this.data.loadUser()));
    // The displayed counters have been lowered in place. Until it has caught up, the server would return the former ones.
    const reading = this.events.on('updateNotificationCount').pipe(debounceTime(STALE_READS_MS));
    merge(reading, this.events.on('doRefresh')).subscribe(() => {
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

  /** Leaves what is on the screen there until the user has read why it can't go on. */
  private async sayGoodbye(): Promise<void> {
    this.messages.isSessionOver = this.auth.hasExpired();
    if (!(await this.messages.isSessionOver)) return;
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
    this.auth.refused.pipe(exhaustMap(() => this.sayGoodbye())).subscribe();
    void this.device.askForStorage().catch(console.error);
    const known = await this.data.settleStores();
    if (!(await this.data.loadConfiguration())) return this.show('ConnectionErrorPage');
    void this.sideMenu.enable(true);
    const favorites = this.data.restoreFavoritePods();
    const user = known ? Promise.resolve(known) : this.data.loadUser();
    await this.loadMenu();
    void fetchCode(() => import('./icons')).then(({ loadPodIcons }) => loadPodIcons());
    // Only now, so that the question does not hold up the first screen.
    const configuration = this.tenant.configuration();
    if (configuration) void this.updatePrompt.updateApp(configuration).catch(console.error);
    await favorites;
    await new Promise((resolve) => setTimeout(resolve, HURRY));
    this.data.loadFavoritePods();
    this.notifications.refreshNotificationsCount();
    // Only now, since what it shows stands over the first screen.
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

  /** Without a network, the browser would put a page of its own in the app's place. */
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
    // Its code can't be fetched. A pause, so that an app whose files have gone does not start over and over.
    await this.networkCheck();
    await this.retry();
  }

  /** Shows the first screen, and only then loads what it can do without. */
  private uncover(): void {
    this.cover.set(undefined);
    // Within the frame that brings the screen, not in the next one.
    this.app.tick();
    setTimeout(() => void this.overlays.preload().catch(console.error), 300);
    // Under the cover, nothing could have the focus.
    setTimeout(async () => (await this.focusKeeper()).restore(), HURRY);
    setTimeout(() => this.sounds.preload(), 2_000);
  }

  /** The stored menu opens the app at once; the server's then takes its place. */
  private async loadMenu(): Promise<void> {
    const stored = await this.menu.getCachedLeftMenu().catch(() => undefined);
    const isOpen = stored !== undefined && (await this.openFirstPod(stored));
    const answer = firstValueFrom(this.menu.getServerLeftMenu()).then(
      async (menu) => {
        this.menu.storeLeftMenu(menu);
        if (isOpen || (await this.openFirstPod(menu))) return;
        if (this.pods.hasAny(menu)) {
          // There are screens, and their code did not come.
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
}
